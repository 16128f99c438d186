"""Generates variants of the battle maps for the road. Every twenty stages, a stretch, the same ground gets other light,
weather and props, and the town on the horizon comes nearer."""
import random

import pictures
from colours import COLOURS, mix, rgb
from grounds import DEPTH, PROPS, placement, prop_layer
from painter import Painter
from sources import lines
from svg import ellipse, linear_gradient, masked, radial_gradient

# Colour role -> colour, unless the ground or the stretch sets another one.
DEFAULT_COLOURS = dict(word.split('=') for word in 'awning=coral counter=plank parasol=tide2 cloth=coral'.split())
PROP_RANGE = 1450  # props further from the middle are hardly visible
HORIZON = 1250  # no props beyond it, so the town is visible
OUTSKIRTS_SCALE = .8  # a larger town has its own props beside the road
TOWN_BASELINE = 500  # y of the ground in the drawing of a town


def read_stretches():
    """ground -> [settings of a stretch]"""
    stretches = {}
    for line in lines('places/road.txt'):
        name, *words = line.split()
        stretches.setdefault(name, []).append(dict(word.split('=') for word in words))
    return stretches


STRETCHES = read_stretches()


def town(name):
    """(bounds, drawing): a town with a glow above it, which fades out at both sides and below."""
    width, height, *_ = pictures.TOWNS[name]
    hidden, visible = '#000000', '#ffffff'  # of the masks
    sides = linear_gradient((0, hidden), (.2, visible), (.8, visible), (1, hidden), x2=1, y2=0)
    bottom = linear_gradient((.86, visible), (1, hidden))
    warm = radial_gradient((0, '#ffa040', .5), (.5, '#f5803c', .2), (1, '#c04a6a', 0))
    shine = ellipse(width / 2, TOWN_BASELINE, .45 * width, .8 * height, warm)
    view = masked(sides, pictures.view(name), 0, 0, width, height)
    return (0, 0, width, height), masked(bottom, shine + view, 0, 0, width, height)


def prop_counts(settings):
    return {name: int(count) for name, count in settings.items() if name in PROPS}


def keeps_town_visible(name, x, y):
    """No prop stands in front of the town, and high ones stand further aside."""
    is_high = float(PROPS[name].get('data-away', 0)) > 200
    return -y < HORIZON and not (is_high and -y > 500 and abs(x) < 600)


class Stretch:
    def __init__(self, ground, number, settings):
        self.ground, self.number, self.settings = ground, number, settings
        self.painter = Painter({**DEFAULT_COLOURS, **ground.colours, **settings})
        self.ground_props = {name for *_, name in ground.props}
        self.sprites = {}  # props whose colours differ from those of the ground
        ground.rng, ground.spaced = random.Random(f'{ground.name} {number}'), []
        self.town = float(settings.get('town', 0))
        counts = prop_counts(settings)
        self.props = [self.place(y, x, scale, name) for y, x, scale, name in ground.props
                      if prop_layer(name) != 'air' and keeps_town_visible(name, x, y / DEPTH)
                      and (not counts or PROPS[name].get('data-row'))]
        self.props += self.scatter(counts)
        self.outskirts = [self.scatter(prop_counts(pictures.TOWNS[town][2]) if self.town > OUTSKIRTS_SCALE else {})
                          for town in ground.towns]

    def scatter(self, counts):
        return [self.place(y * DEPTH, x, self.ground.rng.uniform(.8, 1.1), name)
                for name, count in counts.items() for x, y in self.ground.scatter(name, 2 * count)
                if max(abs(x), abs(y)) < PROP_RANGE and keeps_town_visible(name, x, y)]

    def place(self, y, x, scale, name):
        sprite = f'{name}.{self.number}'
        if sprite not in self.sprites:
            art = self.painter.draw(PROPS[name])
            if name in self.ground_props and art == self.ground.draw_prop(name):
                sprite = name
            else:
                self.sprites[sprite] = art
        return placement(sprite, not prop_layer(name), y, x, scale)

    def lighting(self):
        """`light` multiplies the colours of the ground, `clear` is its opacity over `night`. At its edge, the result is
        the colour around the ground."""
        opacity = float(self.settings.get('clear', 1))
        edge = rgb(self.ground.night)
        target = self.ground.night
        if 'night' in self.settings:
            target = mix(target, COLOURS[self.settings['night']], .5)
        night = [min(channel, own / opacity) for channel, own in zip(rgb(target), edge)]
        light = [round(channel / own, 3) for channel, own in zip(night, edge)]
        return {'night': '#' + ''.join(f'{round(channel):02x}' for channel in night), 'light': light, 'clear': opacity,
                'weather': self.settings.get('weather', '')}

    def describe(self):
        """The stretch as the game loads it."""
        return {**self.lighting(), 'town': self.town, 'props': self.props, 'outskirts': self.outskirts}


def stretches(ground):
    return [Stretch(ground, number, settings) for number, settings in enumerate(STRETCHES.get(ground.name, []), 1)]
