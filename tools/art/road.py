"""The road changes every twenty stages: the same ground and its lamps get another light, another weather and other
things at the wayside, and the next town comes nearer."""
import random

from colours import COLOURS, channels, mix, shaded
from grounds import DEPTH, PROPS, lies, placing
from painter import Painter, outline
from sources import drawings_of, lines
from svg import glow, group, oval, slope

# What a role looks like when neither the ground nor the stretch says.
USUAL = dict(word.split('=') for word in 'awning=coral counter=plank parasol=tide2 cloth=coral'.split())
HOUSES = next(drawing for drawing in drawings_of('places/scenery.svg') if drawing.get('id') == 'houses')
NEAR = 1450  # the middle half of the ground: what stands further away is hardly seen
TOWN_BOX = -600, -400, 1200, 440  # as wide as the view is where the ground ends


def read_stretches():
    """ground -> words of its stretches"""
    stretches = {}
    for line in lines('places/road.txt'):
        name, *words = line.split()
        stretches.setdefault(name, []).append(dict(word.split('=') for word in words))
    return stretches


STRETCHES = read_stretches()


def town(ground):
    """Lit windows on the horizon; the houses sink into the night below them."""
    def sinking(colour, strength=1):
        return slope((.5, colour, strength), (.85, colour, 0), gradientUnits='userSpaceOnUse', y1=-339, y2=0)
    walls, windows = HOUSES
    shine = oval(0, -50, 540, 50, glow((0, '#ffa040', .5), (.5, '#f5803c', .24), (1, '#c04a6a', 0)))
    return shine + group(outline(walls, fill=sinking(shaded(ground.night)))
                         + outline(windows, fill=sinking(COLOURS['flame'], .8)), transform='translate(-570 50)')


class Stretch:
    def __init__(self, ground, number, words):
        self.ground, self.number, self.words = ground, number, words
        self.paint = Painter({**USUAL, **ground.colours, **words})
        self.own = {name for *_, name in ground.props}
        self.pictures = {}  # that the ground itself doesn't have
        ground.rng, ground.apart = random.Random(f'{ground.name} {number}'), []
        counts = {name: int(count) for name, count in words.items() if name in PROPS}
        self.props = [self.stand(*prop) for prop in ground.props if lies(prop[3]) != 'air'
                      and (not counts or PROPS[prop[3]].get('data-row'))]
        self.props += [self.stand(y * DEPTH, x, ground.rng.uniform(.8, 1.1), name)
                       for name, count in counts.items() for x, y in ground.spread(name, 2 * count)
                       if max(abs(x), abs(y)) < NEAR]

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
        return {**self.air(), 'town': float(self.words.get('town', 0)), 'props': self.props}


def stretches(ground):
    return [Stretch(ground, number, words) for number, words in enumerate(STRETCHES.get(ground.name, []), 1)]
