"""Generates the battle maps from recipes: ground, road and randomly scattered props.

Maps are drawn from above, 100 units of the drawing for one of the world and the origin in the middle, then squashed for
the view from 45 degrees. The ground has no ink lines, so units and props stand out on it.
"""
import functools
import math
import random

from colours import COLOURS, INK
from painter import SYMBOLS, Painter
from sources import drawings_of, lines
from svg import define, ellipse, group, linear_gradient, path, radial_gradient, rect, tag

DEPTH = .71  # foreshortening: sine of the viewing angle
HALF_SIZE, ROAD_HALF_WIDTH = 2000, 270
FADE_WIDTH = 330  # the edge fades into the colour around the ground

BOX = -HALF_SIZE, -HALF_SIZE * DEPTH, 2 * HALF_SIZE, 2 * HALF_SIZE * DEPTH
PROP_BOX = -240, -400, 480, 440  # bounds of every prop, its foot at 0, 0

PROPS = {drawing.get('id'): drawing for drawing in drawings_of('places/props.svg')}
SYMBOLS.update(PROPS)

# Lantern light on the ground: a tint, and a layer that is added. The tint alone would turn blue ground grey.
LIGHTS = {
    'flame': (radial_gradient((0, '#ffa040', .62), (.4, '#f5803c', .34), (1, '#c04a6a', 0)),
              radial_gradient((0, '#8a5420'), (.4, '#4a2410'), (1, '#000000'))),
    'moon': (radial_gradient((0, '#a9d4ff', .5), (.4, '#7fa8f0', .3), (1, '#5a6ad0', 0)),
             radial_gradient((0, '#2c5480'), (.4, '#142a50'), (1, '#000000'))),
    'blush': (radial_gradient((0, '#ff9a70', .62), (.4, '#f0608a', .34), (1, '#8a3f9a', 0)),
              radial_gradient((0, '#8a4034'), (.4, '#4a1830'), (1, '#000000'))),
}

# The blob shadow below units: bounds and drawing.
SHADOW = (-110, -34, 220, 68), ellipse(0, 0, 100, 28, INK, opacity=.42)


def light(x, y, radius_x, radius_y, opacity=1, colour='flame'):
    tint, added = LIGHTS[colour]
    return (ellipse(x, y, radius_x, radius_y, tint, opacity=opacity)
            + ellipse(x, y, radius_x, radius_y, added, opacity=opacity, style='mix-blend-mode:screen'))


def prop_layer(name):
    """'' stands on the ground, 'flat' is drawn into it; 'air' and 'afloat' have no shadow."""
    return PROPS[name].get('data-lies', '')


def placement(sprite, has_shadow, y, x, scale):
    """A prop in the map file, in units of the world."""
    return {'picture': sprite, 'x': round(x / 100, 2), 'z': round(-y / DEPTH / 100, 2), 'scale': round(scale, 2),
            'shadow': has_shadow}


def squashed(art):
    return group(art, transform=f'scale(1 {DEPTH})')


# ---------------------------------------------------------------- the road

def distance(road, x, y):
    """From a point to the centre line of the road."""
    nearest = math.inf
    for (ax, ay), (bx, by) in zip(road, road[1:]):
        t = ((x - ax) * (bx - ax) + (y - ay) * (by - ay)) / ((bx - ax) ** 2 + (by - ay) ** 2)
        t = max(0, min(1, t))
        nearest = min(nearest, math.hypot(ax + t * (bx - ax) - x, ay + t * (by - ay) - y))
    return nearest


def bezier_segments(points):
    """A Catmull-Rom spline through the points as cubic Bezier curves: start, two control points and end of each."""
    p = [points[0], *points, points[-1]]
    for a, b, c, d in zip(p, p[1:], p[2:], p[3:]):
        yield (b, (b[0] + (c[0] - a[0]) / 6, b[1] + (c[1] - a[1]) / 6),
               (c[0] - (d[0] - b[0]) / 6, c[1] - (d[1] - b[1]) / 6), c)


def smooth_path(points):
    start = 'M%g %g' % points[0]
    return start + ''.join('C%g %g %g %g %g %g' % (*b, *c, *d) for _, b, c, d in bezier_segments(points))


def sample_path(points, step):
    """Points at equal distances along the smooth path: (x, y, direction in degrees)."""
    last, left = points[0], step / 2
    for segment in bezier_segments(points):
        for i in range(1, 61):
            t = i / 60
            weights = (1 - t) ** 3, 3 * t * (1 - t) ** 2, 3 * t * t * (1 - t), t ** 3
            x, y = (sum(weight * point[axis] for weight, point in zip(weights, segment)) for axis in (0, 1))
            left -= math.hypot(x - last[0], y - last[1])
            if left <= 0:
                yield x, y, math.degrees(math.atan2(y - last[1], x - last[0]))
                left += step
            last = x, y


def lamp_posts(road, step):
    """Positions along the road, alternately on its far and its near side."""
    positions, left, side = [], step / 2, -1
    for (ax, ay), (bx, by) in zip(road, road[1:]):
        length = math.hypot(bx - ax, by - ay)
        while left < length:
            t, offset = left / length, side * (ROAD_HALF_WIDTH + 70) / length
            positions.append((ax + (bx - ax) * t + (ay - by) * offset, ay + (by - ay) * t + (bx - ax) * offset))
            left, side = left + step, -side
        left -= length
    return positions


def slab(point, length, width, fill, opacity=1, offset=(0, 0)):
    """A stone or plank of the road at a point of sample_path, moved along and across the road."""
    x, y, direction = point
    return rect(offset[0] - length / 2, offset[1] - width / 2, length, width, 12, fill, opacity=opacity,
                transform=f'translate({x:.0f} {y:.0f}) rotate({direction:.0f})')


def planks(road, rng, fill):
    """A jetty with its shadow on the water."""
    yield path(smooth_path(road), fill='none', stroke=fill('shadow'), stroke_width=2 * ROAD_HALF_WIDTH, opacity=.5,
               transform='translate(0 46)')
    for point in sample_path(road, 66):
        width, wood = 2 * ROAD_HALF_WIDTH + rng.uniform(-36, 30), fill(rng.choice(('road', 'road', 'road2', 'road-hi')))
        yield slab(point, 60, width, wood, offset=(0, rng.uniform(-12, 12)))
        grain = rng.uniform(-14, 14), rng.uniform(-60, 60)
        yield slab(point, 4, 2 * ROAD_HALF_WIDTH - 120, fill('road-lo'), .35, grain)


def steps(road, rng, fill):
    """Treads of four stones, each with the shaded front of the next step."""
    for n, point in enumerate(sample_path(road, 170)):
        yield slab(point, 60, 2 * ROAD_HALF_WIDTH + 10, fill('road-lo'), offset=(-84, 0))
        for i in range(4):
            stone = fill(rng.choice(('road', 'road2', 'road2')))
            yield slab(point, 136, 134, stone, offset=(8, (i - 1.5 + (n % 2 - .5) * .36) * 138))
        yield slab(point, 12, 2 * ROAD_HALF_WIDTH - 6, fill('road-hi'), .6, (-54, 0))


def flags(road, rng, fill):
    """Flagstones in rows."""
    for n, point in enumerate(sample_path(road, 118)):
        for i in range(5):
            stone = fill(rng.choice(('road', 'road2', 'road-hi', 'road-lo')))
            yield slab(point, 108, 112, stone, rng.uniform(.35, .75), (0, (i - 2 + (n % 2 - .5) * .5) * 122))


SURFACES = {'planks': planks, 'steps': steps, 'flags': flags}


# ---------------------------------------------------------------- the ground

class Ground:
    """A battle map: the drawing of its ground, and its props as (y, x, scale, name), which are sorted by depth."""

    def __init__(self, recipe):
        self.name, *words = recipe.split()
        self.colours = dict(word.split('=') for word in words)
        road = [point.split(',') for point in self.colours.pop('path').split(';')]
        self.road = [(float(x) * 100, float(y) * 100) for x, y in road]
        self.surface = self.colours.pop('way', 'cobbles')
        self.towns = self.colours.pop('towns', '').split(',')
        self.counts = [(name, int(self.colours.pop(name))) for name in list(self.colours) if name in PROPS]
        self.night = COLOURS[self.colours.get('night', 'night')]  # around the ground
        self.painter = Painter(self.colours)
        self.rng = random.Random(self.name)
        self.spaced = []  # positions of props with a minimum distance
        self.props = []
        self.art = self.draw()
        self.props = [prop for prop in sorted(self.props) if prop_layer(prop[3]) != 'flat'
                      and max(abs(prop[0]) / DEPTH, abs(prop[1])) < HALF_SIZE - FADE_WIDTH / 2]

    def random_point(self, low, high=math.inf):
        """A point whose distance from the middle of the road is between low and high."""
        while True:
            x, y = self.rng.uniform(-HALF_SIZE, HALF_SIZE), self.rng.uniform(-HALF_SIZE, HALF_SIZE)
            if low < distance(self.road, x, y) < high:
                return x, y

    def scatter(self, name, count):
        """Random positions beside the road; data-apart is their minimum distance (Poisson disc sampling)."""
        spacing = float(PROPS[name].get('data-apart', 0))
        while count:
            x, y = self.random_point(ROAD_HALF_WIDTH + float(PROPS[name].get('data-away', 20)))
            if not spacing or all(math.hypot(x - a, y - b) > spacing for a, b in self.spaced):
                self.spaced += [(x, y)] * (spacing > 0)
                count -= 1
                yield x, y

    def blob(self, x, y, radius, fill, opacity=1):
        return ellipse(x, y, radius, radius * self.rng.uniform(.5, .9), fill, opacity=opacity)

    def terrain(self):
        """Soft patches of colour, and the road with its surface and a ragged edge."""
        fill, rng = self.painter.fill, self.rng
        patches = 'grass2', 'grass3', 'shadow'
        soft = {name: radial_gradient((.3, fill(name), .7), (1, fill(name), 0)) for name in patches}
        yield rect(-HALF_SIZE, -HALF_SIZE, 2 * HALF_SIZE, 2 * HALF_SIZE, 0, fill('grass'))
        for _ in range(130):
            yield self.blob(*self.random_point(0), rng.uniform(200, 620), soft[rng.choice(patches)], .6)
        if self.surface != 'planks':
            for name, width, opacity in (('road', 2 * ROAD_HALF_WIDTH, 1), ('road2', ROAD_HALF_WIDTH * 1.1, .45)):
                yield path(smooth_path(self.road), fill='none', stroke=fill(name), stroke_width=width, opacity=opacity,
                           stroke_linecap='square')
        if self.surface in SURFACES:
            yield from SURFACES[self.surface](self.road, rng, fill)
        if self.surface != 'planks':
            for _ in range(260):
                point, radius = self.random_point(ROAD_HALF_WIDTH - 34, ROAD_HALF_WIDTH + 14), rng.uniform(20, 60)
                yield self.blob(*point, radius, fill(rng.choice(('road', 'road', 'edge'))))
        if self.surface == 'cobbles':
            for _ in range(420):
                x, y = self.random_point(0, ROAD_HALF_WIDTH - 40)
                size = rng.uniform(30, 70), rng.uniform(26, 44)
                stone = fill(rng.choice(('road2', 'road-lo', 'road2-hi')))
                yield rect(x, y, *size, 16, stone, opacity=rng.uniform(.2, .5),
                           transform=f'rotate({rng.uniform(-25, 25):.0f} {x:.0f} {y:.0f})')

    def place_props(self):
        """Fills the list of props, and yields the light of the lamps among them."""
        for name, number in self.counts:
            if PROPS[name].get('data-row'):  # along the road: the number is the distance between two
                positions = lamp_posts(self.road, number * 100)
                self.props += [(y * DEPTH, x, 1, name) for x, y in positions]
                for x, y in positions:
                    yield light(x + 70, y + 30, 560, 560, 1, self.colours.get('flame', 'flame'))
            else:
                self.props += [(y * DEPTH, x, self.rng.uniform(.8, 1.1), name) for x, y in self.scatter(name, number)]

    def edge_fade(self):
        """Gradients from the edges, in the colour around the ground."""
        inner = FADE_WIDTH - HALF_SIZE
        for x, y in ((1, 0), (0, 1), (-1, 0), (0, -1)):
            dark = linear_gradient((0, self.night), (1, self.night, 0), gradientUnits='userSpaceOnUse',
                                   x1=-x * HALF_SIZE, y1=-y * HALF_SIZE, x2=x * inner, y2=y * inner)
            yield rect(-HALF_SIZE, -HALF_SIZE, 2 * HALF_SIZE, 2 * HALF_SIZE, 0, dark)

    def draw(self):
        terrain = ''.join([*self.terrain(), *self.place_props()])
        flat = ''.join(self.draw_placed(*prop) for prop in sorted(self.props) if prop_layer(prop[3]) == 'flat')
        return squashed(terrain) + flat + squashed(''.join(self.edge_fade()))

    def draw_prop(self, name):
        return self.painter.draw(PROPS[name])

    def draw_placed(self, y, x, scale, name):
        """A prop at its position, with its shadow."""
        shadow = '' if prop_layer(name) else ellipse(0, 0, 66, 19, INK, opacity=.32)
        art = tag('use', href='#' + define(group(self.draw_prop(name))))
        return group(shadow, art, transform=f'translate({x:.0f} {y:.0f}) scale({scale:.2f})')

    def describe(self):
        """The map as the game loads it."""
        standing = [prop for prop in self.props if prop_layer(prop[3]) != 'air']
        flying = [prop for prop in self.props if prop_layer(prop[3]) == 'air']
        return {'night': self.night, 'size': 2 * HALF_SIZE / 100,
                'props': [placement(name, not prop_layer(name), *position) for *position, name in standing],
                'air': [placement(name, False, *position) for *position, name in flying]}

    def scene(self):
        """The ground with its props."""
        return self.art + ''.join(self.draw_placed(*prop) for prop in self.props)


RECIPES = {line.split()[0]: line for line in lines('places/grounds.txt')}


@functools.cache
def ground(name):
    return Ground(RECIPES[name])
