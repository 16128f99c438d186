"""Effects from recipes: particles that the game moves, and pictures for them in the light that they need."""
import functools
import math
import random

from colours import GLOWS
from grounds import DEPTH, squashed
from painter import STAMPS, Painter
from sources import drawings_of, lines
from svg import disc, glow, group

BOX = -256, -256, 512, 512  # all pictures fit in, around their middle
PICTURES = {drawing.get('id'): drawing for drawing in drawings_of('effects/effects.svg')}
STAMPS.update(PICTURES)

ON_SCREENS = 'spark4.flame', 'blossom.flame', 'blossom.blush', 'blossom.jade', 'skylantern.flame', 'skyrocket.blush'

# With what they are when a layer doesn't tell.
CHANNELS = {'x': 0, 'y': 0, 'r': 0, 'a': 0, 'size': 1, 'wide': 1, 'turn': 0, 'seen': 1, 'at': 0, 'life': 0}


@functools.cache
def picture(word, light):
    """A picture of effects in one light: three tones of it for what shines, ink for things."""
    if word == 'glow':  # the only soft one
        _, middle, edge = GLOWS[light]
        return disc(0, 0, 200, glow((0, middle, .85), (.3, middle, .42), (.65, edge, .12), (1, edge, 0)))
    tones = {'light': light, 'heart': light + '1', 'mid': light + '2', 'edge': light + '3', 'smoke': 'silver'}
    return Painter(tones).draw(PICTURES[word])


def channel(text):
    """'40,10..90' -> keys, each (from, to) for a choice between them; and whether the choice is dealt out evenly."""
    even = '//' in text
    keys = []
    for key in text.split(','):
        low, _, high = key.partition('//' if even else '..')
        keys.append((float(low), float(high or low)))
    return keys, even


def read_effects():
    effects = {}
    for line in lines('effects/effects.txt'):
        name, *words = line.split()
        if line[0] == ' ':
            last['layers'].append({
                'picture': name, 'count': int(words[0]), 'marks': [word for word in words[1:] if '=' not in word],
                'channels': {key: channel(value) for key, value in (word.split('=') for word in words if '=' in word)}})
        elif words[0] in effects:  # the same in another light
            effects[name] = {**effects[words[0]], 'light': words[1]}
        else:
            kind, light, seconds, *ends = words
            last = effects[name] = {'kind': kind, 'light': light, 'seconds': float(seconds), 'ends': ends, 'layers': []}
    return effects


EFFECTS = read_effects()


def described(effect):
    """An effect for the game, which moves the particles itself."""
    def number(value):
        return int(value) if value == int(value) else value

    layers = []
    for layer in effect['layers']:
        word, _, light = layer['picture'].partition('.')
        picture = f'{word}.{light or effect["light"]}'
        out = {'picture': picture, 'count': layer['count'], **dict.fromkeys(layer['marks'], True)}
        for name, (keys, _) in layer['channels'].items():
            out[name] = [number(low) if low == high else [number(low), number(high)] for low, high in keys]
        even = [name for name, (_, is_even) in layer['channels'].items() if is_even]
        layers.append({**out, 'even': even} if even else out)
    ends = dict.fromkeys(effect['ends'], True)
    return {'kind': effect['kind'], 'seconds': effect['seconds'], **ends, 'layers': layers}


# ---------------------------------------------------------------- a moment of an effect, for pictures

def value(keys, t, part):
    """The channel at t from 0 to 1, through all keys on a smooth curve."""
    keys = [low + (high - low) * part for low, high in keys]
    if len(keys) == 1:
        return keys[0]
    at = t * (len(keys) - 1)
    i = min(int(at), len(keys) - 2)
    a, b, c, d, t = keys[max(i - 1, 0)], keys[i], keys[i + 1], keys[min(i + 2, len(keys) - 1)], at - i
    return b + t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * b - a - 3 * c + d))) / 2


class Particle:
    def __init__(self, layer, number, index):
        self.marks, self.share = layer['marks'], index / layer['count']
        self.channels = {name: ([(usual, usual)], False) for name, usual in CHANNELS.items()} | layer['channels']
        rng = random.Random(f'{number} {index}')
        self.chances = {name: rng.random() for name in CHANNELS}

    def get(self, name, t=0):
        keys, is_even = self.channels[name]
        return value(keys, t, self.share if is_even else self.chances[name])

    def place(self, t):
        """x, y, and how far it is towards the viewer."""
        far, angle = self.get('r', t), math.radians(self.get('a', t))
        side = far * math.sin(angle) * (DEPTH if 'round' in self.marks else 1)
        return self.get('x', t) + far * math.cos(angle), self.get('y', t) + side, side

    def drawing(self, art, t, x, y):
        size, seen = self.get('size', t), max(0, min(1, self.get('seen', t)))
        turn = self.get('turn', t) + (self.get('a', t) if 'out' in self.marks else 0)
        shape = f'rotate({turn:.1f}) scale({size * self.get("wide", t):.3f} {size:.3f})'
        art = group(art, transform=f'translate({x:.1f} {y:.1f}) {shape}', opacity=seen,
                    style='mix-blend-mode:screen' if 'add' in self.marks else None)
        return squashed(art) if 'flat' in self.marks else art


def moment(name, when):
    """Everything that an effect shows at a time."""
    effect = EFFECTS[name]
    behind, before, ends = '', '', {}
    for number, layer in enumerate(effect['layers']):
        word, _, light = layer['picture'].partition('.')
        for index in range(layer['count']):
            particle = Particle(layer, number, index)
            life, born, x0, y0 = particle.get('life') or effect['seconds'], particle.get('at'), 0, 0
            if 'then' in layer['marks']:
                after, x0, y0 = ends[number - 1, index % effect['layers'][number - 1]['count']]
                born += after
            x, y, side = particle.place(1)
            ends[number, index] = born + life, x0 + x, y0 + y
            age = when - born
            if 'loop' in effect['ends'] and age > 0:
                age %= effect['seconds']
            if not 0 <= age <= life:
                continue
            x, y, side = particle.place(age / life)
            art = particle.drawing(picture(word, light or effect['light']), age / life, x0 + x, y0 + y)
            if {'flat', 'back'} & set(layer['marks']) or 'round' in layer['marks'] and side < -1:
                behind += art
            else:
                before += art
    return behind + before
