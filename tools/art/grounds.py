"""Battle grounds from recipes.

Drawn in plan: 100 units for one of the world, the origin in the middle, 40 units of the world across. It is seen from
45 degrees, so depth is squashed. Ground has no ink, so that units stand out on it; props have.
"""
import math
import random

from colours import COLOURS, INK
from painter import STAMPS, Painter
from sources import drawings_of, lines
from svg import box, glow, group, oval, path, share, slope, tag

DEPTH, HALF, WIDE = .71, 2000, 270  # squash, half the ground, half the road
NIGHT = 330  # so much of the edge sinks into the colour around the ground

BOX = -HALF, -HALF * DEPTH, 2 * HALF, 2 * HALF * DEPTH
PROP_BOX = -240, -400, 480, 440  # every prop fits in, its foot at 0, 0

PROPS = {drawing.get('id'): drawing for drawing in drawings_of('places/props.svg')}
STAMPS.update(PROPS)

# Lantern light on the ground first colours, then adds: colour alone would turn blue ground grey.
LIGHTS = {
    'flame': (glow((0, '#ffa040', .62), (.4, '#f5803c', .34), (1, '#c04a6a', 0)),
              glow((0, '#8a5420'), (.4, '#4a2410'), (1, '#000000'))),
    'moon': (glow((0, '#a9d4ff', .5), (.4, '#7fa8f0', .3), (1, '#5a6ad0', 0)),
             glow((0, '#2c5480'), (.4, '#142a50'), (1, '#000000'))),
    'blush': (glow((0, '#ff9a70', .62), (.4, '#f0608a', .34), (1, '#8a3f9a', 0)),
              glow((0, '#8a4034'), (.4, '#4a1830'), (1, '#000000'))),
}

# What lies below a unit: its box and the drawing. The light of a lantern is made by the game.
SHADOW = (-110, -34, 220, 68), oval(0, 0, 100, 28, INK, opacity=.42)


def light(x, y, across, deep, strength=1, colour='flame'):
    tint, added = LIGHTS[colour]
    return (oval(x, y, across, deep, tint, opacity=strength)
            + oval(x, y, across, deep, added, opacity=strength, style='mix-blend-mode:screen'))


def lies(name):
    """'flat' belongs to the ground, 'air' and 'afloat' throw no shadow; '' stands."""
    return PROPS[name].get('data-lies', '')


def placing(picture, has_shadow, y, x, scale):
    """Where something stands, for the game."""
    return {'picture': picture, 'x': round(x / 100, 2), 'z': round(-y / DEPTH / 100, 2), 'scale': round(scale, 2),
            'shadow': has_shadow}


def squashed(art):
    return group(art, transform=f'scale(1 {DEPTH})')


# ---------------------------------------------------------------- the road

def distance(road, x, y):
    """From a point to the middle of the road."""
    best = math.inf
    for (ax, ay), (bx, by) in zip(road, road[1:]):
        part = ((x - ax) * (bx - ax) + (y - ay) * (by - ay)) / ((bx - ax) ** 2 + (by - ay) ** 2)
        part = max(0, min(1, part))
        best = min(best, math.hypot(ax + part * (bx - ax) - x, ay + part * (by - ay) - y))
    return best


def bends(points):
    """The smooth path through points: start, two handles and end of each piece."""
    p = [points[0], *points, points[-1]]
    for a, b, c, d in zip(p, p[1:], p[2:], p[3:]):
        yield (b, (b[0] + (c[0] - a[0]) / 6, b[1] + (c[1] - a[1]) / 6),
               (c[0] - (d[0] - b[0]) / 6, c[1] - (d[1] - b[1]) / 6), c)


def curve(points):
    start = 'M%g %g' % points[0]
    return start + ''.join('C%g %g %g %g %g %g' % (*b, *c, *d) for _, b, c, d in bends(points))


def walk(points, step):
    """(x, y, degrees) every so far along the smooth path."""
    last, left = points[0], step / 2
    for piece in bends(points):
        for i in range(1, 61):
            t = i / 60
            weights = (1 - t) ** 3, 3 * t * (1 - t) ** 2, 3 * t * t * (1 - t), t ** 3
            x, y = (sum(weight * point[axis] for weight, point in zip(weights, piece)) for axis in (0, 1))
            left -= math.hypot(x - last[0], y - last[1])
            if left <= 0:
                yield x, y, math.degrees(math.atan2(y - last[1], x - last[0]))
                left += step
            last = x, y


def posts(road, step):
    """Places for lamp posts, on the far and the near side of the road in turn."""
    places, left, side = [], step / 2, -1
    for (ax, ay), (bx, by) in zip(road, road[1:]):
        length = math.hypot(bx - ax, by - ay)
        while left < length:
            part, aside = left / length, side * (WIDE + 70) / length
            places.append((ax + (bx - ax) * part + (ay - by) * aside, ay + (by - ay) * part + (bx - ax) * aside))
            left, side = left + step, -side
        left -= length
    return places


def slab(place, along, across, fill, opacity=1, shift=(0, 0)):
    """A stone or plank of the road at (x, y, degrees), moved along and across it."""
    x, y, turn = place
    return box(shift[0] - along / 2, shift[1] - across / 2, along, across, 12, fill, opacity=opacity,
               transform=f'translate({x:.0f} {y:.0f}) rotate({turn:.0f})')


def planks(road, rng, tone):
    """A jetty, a hand above the water."""
    yield path(curve(road), fill='none', stroke=tone('shadow'), stroke_width=2 * WIDE, opacity=.5,
               transform='translate(0 46)')
    for place in walk(road, 66):
        width, wood = 2 * WIDE + rng.uniform(-36, 30), tone(rng.choice(('road', 'road', 'road2', 'road-hi')))
        yield slab(place, 60, width, wood, shift=(0, rng.uniform(-12, 12)))
        grain = rng.uniform(-14, 14), rng.uniform(-60, 60)
        yield slab(place, 4, 2 * WIDE - 120, tone('road-lo'), .35, grain)


def steps(road, rng, tone):
    """Treads of four stones, each step with the dark front of the next."""
    for n, place in enumerate(walk(road, 170)):
        yield slab(place, 60, 2 * WIDE + 10, tone('road-lo'), shift=(-84, 0))
        for i in range(4):
            stone = tone(rng.choice(('road', 'road2', 'road2')))
            yield slab(place, 136, 134, stone, shift=(8, (i - 1.5 + (n % 2 - .5) * .36) * 138))
        yield slab(place, 12, 2 * WIDE - 6, tone('road-hi'), .6, (-54, 0))


def flags(road, rng, tone):
    """Cut stones in rows."""
    for n, place in enumerate(walk(road, 118)):
        for i in range(5):
            stone = tone(rng.choice(('road', 'road2', 'road-hi', 'road-lo')))
            yield slab(place, 108, 112, stone, rng.uniform(.35, .75), (0, (i - 2 + (n % 2 - .5) * .5) * 122))


SURFACES = {'planks': planks, 'steps': steps, 'flags': flags}


# ---------------------------------------------------------------- the ground

class Ground:
    """A recipe with its ground drawn, and its props placed: (y, x, scale, name), to be sorted among the units."""

    def __init__(self, recipe):
        self.name, *words = recipe.split()
        self.colours = dict(word.split('=') for word in words)
        road = [point.split(',') for point in self.colours.pop('path').split(';')]
        self.road = [(float(x) * 100, float(y) * 100) for x, y in road]
        self.way = self.colours.pop('way', 'cobbles')
        self.towns = self.colours.pop('towns', '').split(',')
        self.counts = [(name, int(self.colours.pop(name))) for name in list(self.colours) if name in PROPS]
        self.night = COLOURS[self.colours.get('night', 'night')]  # around the ground
        self.paint = Painter(self.colours)
        self.rng = random.Random(self.name)
        self.apart = []  # places of props that keep their distance
        self.props = []
        self.art = self.draw()
        self.props = [prop for prop in sorted(self.props) if lies(prop[3]) != 'flat'
                      and max(abs(prop[0]) / DEPTH, abs(prop[1])) < HALF - NIGHT / 2]

    def spot(self, low, high=math.inf):
        """Somewhere so far from the road."""
        while True:
            x, y = self.rng.uniform(-HALF, HALF), self.rng.uniform(-HALF, HALF)
            if low < distance(self.road, x, y) < high:
                return x, y

    def spread(self, name, count):
        """Places that keep off the road, and off each other where the prop asks for it."""
        apart = float(PROPS[name].get('data-apart', 0))
        while count:
            x, y = self.spot(WIDE + float(PROPS[name].get('data-away', 20)))
            if not apart or all(math.hypot(x - a, y - b) > apart for a, b in self.apart):
                self.apart += [(x, y)] * (apart > 0)
                count -= 1
                yield x, y

    def blob(self, x, y, radius, fill, opacity=1):
        return oval(x, y, radius, radius * self.rng.uniform(.5, .9), fill, opacity=opacity)

    def plan(self):
        """Soft patches of colour, the road with what it is made of, and a ragged edge."""
        tone, rng = self.paint.tone, self.rng
        patches = 'grass2', 'grass3', 'shadow'
        soft = {name: glow((.3, tone(name), .7), (1, tone(name), 0)) for name in patches}
        yield box(-HALF, -HALF, 2 * HALF, 2 * HALF, 0, tone('grass'))
        for _ in range(130):
            yield self.blob(*self.spot(0), rng.uniform(200, 620), soft[rng.choice(patches)], .6)
        if self.way != 'planks':
            for name, width, opacity in (('road', 2 * WIDE, 1), ('road2', WIDE * 1.1, .45)):
                yield path(curve(self.road), fill='none', stroke=tone(name), stroke_width=width, opacity=opacity,
                           stroke_linecap='square')
        if self.way in SURFACES:
            yield from SURFACES[self.way](self.road, rng, tone)
        if self.way != 'planks':
            for _ in range(260):
                place, radius = self.spot(WIDE - 34, WIDE + 14), rng.uniform(20, 60)
                yield self.blob(*place, radius, tone(rng.choice(('road', 'road', 'edge'))))
        if self.way == 'cobbles':
            for _ in range(420):
                x, y = self.spot(0, WIDE - 40)
                size = rng.uniform(30, 70), rng.uniform(26, 44)
                stone = tone(rng.choice(('road2', 'road-lo', 'road2-hi')))
                yield box(x, y, *size, 16, stone, opacity=rng.uniform(.2, .5),
                          transform=f'rotate({rng.uniform(-25, 25):.0f} {x:.0f} {y:.0f})')

    def place_props(self):
        """Fills the list of props; gives the light of the lamps among them."""
        for name, number in self.counts:
            if PROPS[name].get('data-row'):  # stands along the road: its number is the distance
                places = posts(self.road, number * 100)
                self.props += [(y * DEPTH, x, 1, name) for x, y in places]
                for x, y in places:
                    yield light(x + 70, y + 30, 560, 560, 1, self.colours.get('flame', 'flame'))
            else:
                self.props += [(y * DEPTH, x, self.rng.uniform(.8, 1.1), name) for x, y in self.spread(name, number)]

    def nightfall(self):
        """The edges sink into the colour around the ground."""
        for x, y in ((1, 0), (0, 1), (-1, 0), (0, -1)):
            dark = slope((0, self.night), (1, self.night, 0), gradientUnits='userSpaceOnUse',
                         x1=-x * HALF, y1=-y * HALF, x2=x * (NIGHT - HALF), y2=y * (NIGHT - HALF))
            yield box(-HALF, -HALF, 2 * HALF, 2 * HALF, 0, dark)

    def draw(self):
        plan = ''.join([*self.plan(), *self.place_props()])
        flat = ''.join(self.stand(*prop) for prop in sorted(self.props) if lies(prop[3]) == 'flat')
        return squashed(plan) + flat + squashed(''.join(self.nightfall()))

    def prop(self, name):
        return self.paint.draw(PROPS[name])

    def stand(self, y, x, scale, name):
        """A prop in its place, on its shadow."""
        shadow = '' if lies(name) else oval(0, 0, 66, 19, INK, opacity=.32)
        same = tag('use', href='#' + share(group(self.prop(name))))
        return group(shadow, same, transform=f'translate({x:.0f} {y:.0f}) scale({scale:.2f})')

    def described(self):
        """Where everything stands, for the game."""
        return {'night': self.night, 'size': 2 * HALF / 100,
                'props': [placing(name, not lies(name), *place) for *place, name in self.props if lies(name) != 'air'],
                'air': [placing(name, False, *place) for *place, name in self.props if lies(name) == 'air']}

    def scene(self):
        """The ground with everything on it."""
        return self.art + ''.join(self.stand(*prop) for prop in self.props)


RECIPES = {line.split()[0]: line for line in lines('places/grounds.txt')}
DRAWN = {}


def ground(name):
    """Drawing one takes a while, so each is drawn once, when it is needed."""
    if name not in DRAWN:
        DRAWN[name] = Ground(RECIPES[name])
    return DRAWN[name]
