"""The road changes every twenty stages: the same ground and its lamps get another light, another weather and other
things at the wayside, and the next town comes nearer."""
import random

import pictures
from colours import COLOURS, channels, mix
from grounds import DEPTH, PROPS, lies, placing
from painter import Painter
from sources import lines
from svg import faded, glow, oval, slope

# What a role looks like when neither the ground nor the stretch says.
USUAL = dict(word.split('=') for word in 'awning=coral counter=plank parasol=tide2 cloth=coral'.split())
NEAR = 1450  # the middle half of the ground: what stands further away is hardly seen
FAR = 1250  # beyond it one sees the next town
OUTSKIRTS = .8  # a town that is larger has its own things at the wayside
LAND = 500  # so far down in the picture of a town


def read_stretches():
    """ground -> words of its stretches"""
    stretches = {}
    for line in lines('places/road.txt'):
        name, *words = line.split()
        stretches.setdefault(name, []).append(dict(word.split('=') for word in words))
    return stretches


STRETCHES = read_stretches()


def town(name):
    """Its box and its drawing: lights shine above it, its land sinks into the night in front and at both sides."""
    width, height, *_ = pictures.TOWNS[name]
    dark, seen = '#000000', '#ffffff'
    side = slope((0, dark), (.2, seen), (.8, seen), (1, dark), x2=1, y2=0)
    front = slope((.86, seen), (1, dark))
    warm = glow((0, '#ffa040', .5), (.5, '#f5803c', .2), (1, '#c04a6a', 0))
    shine = oval(width / 2, LAND, .45 * width, .8 * height, warm)
    view = faded(side, pictures.view(name), 0, 0, width, height)
    return (0, 0, width, height), faded(front, shine + view, 0, 0, width, height)


def counts_in(words):
    """How many of each prop."""
    return {name: int(count) for name, count in words.items() if name in PROPS}


def leaves_view(name, x, y):
    """Nothing stands before the town, and what is high stands aside."""
    high = float(PROPS[name].get('data-away', 0)) > 200
    return -y < FAR and not (high and -y > 500 and abs(x) < 600)


class Stretch:
    def __init__(self, ground, number, words):
        self.ground, self.number, self.words = ground, number, words
        self.paint = Painter({**USUAL, **ground.colours, **words})
        self.own = {name for *_, name in ground.props}
        self.pictures = {}  # that the ground itself doesn't have
        ground.rng, ground.apart = random.Random(f'{ground.name} {number}'), []
        self.town = float(words.get('town', 0))
        counts = counts_in(words)
        self.props = [self.stand(y, x, scale, name) for y, x, scale, name in ground.props
                      if lies(name) != 'air' and leaves_view(name, x, y / DEPTH)
                      and (not counts or PROPS[name].get('data-row'))]
        self.props += self.spread(counts)
        self.outskirts = [self.spread(counts_in(pictures.TOWNS[town][2]) if self.town > OUTSKIRTS else {})
                          for town in ground.towns]

    def spread(self, counts):
        return [self.stand(y * DEPTH, x, self.ground.rng.uniform(.8, 1.1), name)
                for name, count in counts.items() for x, y in self.ground.spread(name, 2 * count)
                if max(abs(x), abs(y)) < NEAR and leaves_view(name, x, y)]

    def stand(self, y, x, scale, name):
        picture = f'{name}.{self.number}'
        if picture not in self.pictures:
            art = self.paint.draw(PROPS[name])
            if name in self.own and art == self.ground.prop(name):
                picture = name
            else:
                self.pictures[picture] = art
        return placing(picture, not lies(name), y, x, scale)

    def air(self):
        """What the light does to the colours of the ground, so that its edge is still that of the night around it."""
        clear = float(self.words.get('clear', 1))
        own = channels(self.ground.night)
        target = self.ground.night
        if 'night' in self.words:
            target = mix(target, COLOURS[self.words['night']], .5)
        night = [min(tone, mine / clear) for tone, mine in zip(channels(target), own)]
        light = [round(tone / mine, 3) for tone, mine in zip(night, own)]
        return {'night': '#' + ''.join(f'{round(tone):02x}' for tone in night), 'light': light, 'clear': clear,
                'weather': self.words.get('weather', '')}

    def described(self):
        return {**self.air(), 'town': self.town, 'props': self.props, 'outskirts': self.outskirts}


def stretches(ground):
    return [Stretch(ground, number, words) for number, words in enumerate(STRETCHES.get(ground.name, []), 1)]
