"""Particle effects from recipes: the emitters for the game, their sprites, and still frames for pictures."""
import functools
import math
import random

from colours import GLOWS
from grounds import DEPTH, squashed
from painter import SYMBOLS, Painter
from sources import drawings_of, lines
from svg import circle, group, radial_gradient

BOX = -256, -256, 512, 512  # bounds of every sprite, centred
DRAWINGS = {drawing.get('id'): drawing for drawing in drawings_of('effects/effects.svg')}
SYMBOLS.update(DRAWINGS)

# Sprites that layouts and code use without an effect.
ON_SCREENS = 'spark4.flame', 'blossom.flame', 'blossom.blush', 'blossom.jade', 'skylantern.flame', 'skyrocket.blush'

# Default values; effects.txt explains the channels.
CHANNELS = {'x': 0, 'y': 0, 'r': 0, 'a': 0, 'size': 1, 'wide': 1, 'turn': 0, 'seen': 1, 'at': 0, 'life': 0}


@functools.cache
def sprite(word, light):
    """A drawing in the colours of a light."""
    if word == 'glow':  # the only one with soft edges
        _, middle, edge = GLOWS[light]
        return circle(0, 0, 200, radial_gradient((0, middle, .85), (.3, middle, .42), (.65, edge, .12), (1, edge, 0)))
    colours = {'light': light, 'heart': light + '1', 'mid': light + '2', 'edge': light + '3', 'smoke': 'silver'}
    return Painter(colours).draw(DRAWINGS[word])


def read_channel(text):
    """'40,10..90' -> (keys, is_even): each key is a range (low, high), from which particles take random values, or with
    // evenly distributed ones."""
    is_even = '//' in text
    keys = []
    for key in text.split(','):
        low, _, high = key.partition('//' if is_even else '..')
        keys.append((float(low), float(high or low)))
    return keys, is_even


def read_effects():
    effects = {}
    for line in lines('effects/effects.txt'):
        name, *words = line.split()
        if line[0] == ' ':
            channels = dict(word.split('=') for word in words if '=' in word)
            last['layers'].append({
                'sprite': name, 'count': int(words[0]), 'flags': [word for word in words[1:] if '=' not in word],
                'channels': {key: read_channel(value) for key, value in channels.items()}})
        elif words[0] in effects:  # another effect in other colours
            effects[name] = {**effects[words[0]], 'light': words[1]}
        else:
            kind, light, seconds, *flags = words
            last = effects[name] = {'kind': kind, 'light': light, 'seconds': float(seconds), 'flags': flags,
                                    'layers': []}
    return effects


EFFECTS = read_effects()


def describe(effect):
    """The effect as the game loads it."""
    def number(value):
        return int(value) if value == int(value) else value

    layers = []
    for layer in effect['layers']:
        word, _, light = layer['sprite'].partition('.')
        name = f'{word}.{light or effect["light"]}'
        out = {'picture': name, 'count': layer['count'], **dict.fromkeys(layer['flags'], True)}
        for channel, (keys, _) in layer['channels'].items():
            out[channel] = [number(low) if low == high else [number(low), number(high)] for low, high in keys]
        even = [channel for channel, (_, is_even) in layer['channels'].items() if is_even]
        layers.append({**out, 'even': even} if even else out)
    flags = dict.fromkeys(effect['flags'], True)
    return {'kind': effect['kind'], 'seconds': effect['seconds'], **flags, 'layers': layers}


# ---------------------------------------------------------------- still frames

def interpolate(keys, t, choice):
    """A Catmull-Rom spline through evenly spaced keys, at t from 0 to 1. `choice` selects a value from their ranges."""
    keys = [low + (high - low) * choice for low, high in keys]
    if len(keys) == 1:
        return keys[0]
    position = t * (len(keys) - 1)
    i = min(int(position), len(keys) - 2)
    a, b, c, d, t = keys[max(i - 1, 0)], keys[i], keys[i + 1], keys[min(i + 2, len(keys) - 1)], position - i
    return b + t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * b - a - 3 * c + d))) / 2


class Particle:
    def __init__(self, layer, number, index):
        self.flags, self.even_choice = layer['flags'], index / layer['count']
        self.channels = {name: ([(value, value)], False) for name, value in CHANNELS.items()} | layer['channels']
        rng = random.Random(f'{number} {index}')
        self.random_choices = {name: rng.random() for name in CHANNELS}

    def get(self, name, t=0):
        keys, is_even = self.channels[name]
        return interpolate(keys, t, self.even_choice if is_even else self.random_choices[name])

    def position(self, t):
        """x, y, and the distance towards the viewer."""
        radius, angle = self.get('r', t), math.radians(self.get('a', t))
        depth = radius * math.sin(angle) * (DEPTH if 'round' in self.flags else 1)
        return self.get('x', t) + radius * math.cos(angle), self.get('y', t) + depth, depth

    def drawing(self, art, t, x, y):
        size, opacity = self.get('size', t), max(0, min(1, self.get('seen', t)))
        rotation = self.get('turn', t) + (self.get('a', t) if 'out' in self.flags else 0)
        transform = f'rotate({rotation:.1f}) scale({size * self.get("wide", t):.3f} {size:.3f})'
        art = group(art, transform=f'translate({x:.1f} {y:.1f}) {transform}', opacity=opacity,
                    style='mix-blend-mode:screen' if 'add' in self.flags else None)
        return squashed(art) if 'flat' in self.flags else art


def frame(name, time):
    """The effect at a time in seconds."""
    effect = EFFECTS[name]
    behind, before, ends = '', '', {}
    for number, layer in enumerate(effect['layers']):
        word, _, light = layer['sprite'].partition('.')
        for index in range(layer['count']):
            particle = Particle(layer, number, index)
            life, birth, x0, y0 = particle.get('life') or effect['seconds'], particle.get('at'), 0, 0
            if 'then' in layer['flags']:
                delay, x0, y0 = ends[number - 1, index % effect['layers'][number - 1]['count']]
                birth += delay
            x, y, _ = particle.position(1)
            ends[number, index] = birth + life, x0 + x, y0 + y
            age = time - birth
            if 'loop' in effect['flags'] and age > 0:
                age %= effect['seconds']
            if not 0 <= age <= life:
                continue
            x, y, depth = particle.position(age / life)
            art = particle.drawing(sprite(word, light or effect['light']), age / life, x0 + x, y0 + y)
            if {'flat', 'back'} & set(layer['flags']) or 'round' in layer['flags'] and depth < -1:
                behind += art
            else:
                before += art
    return behind + before
