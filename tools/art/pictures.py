"""Composes illustrations from recipes: title screen, banners, backgrounds and story pictures."""
import functools
import random
import re

import effects
import grounds
from colours import COLOURS, GLOWS, INK
from figures import FIGURES, RECIPES as FIGURE_RECIPES, Figure
from grounds import DEPTH, PROPS, light, sample_path, smooth_path
from icons import ICONS, icon
from painter import Painter
from shapes import inlay, stroke
from sources import drawings_of, lines
from svg import circle, clipped, ellipse, group, linear_gradient, path, placed, radial_gradient, rect

SCENERY = {drawing.get('id'): drawing for file in ('scenery', 'towns')
           for drawing in drawings_of(f'places/{file}.svg')}
LETTERS = {script.get('id'): {letter.get('data-letter'): letter for letter in script}
           for script in drawings_of('places/letters.svg')}

# Colour role -> colour, unless a recipe sets another one.
DEFAULT_COLOURS = dict(word.split('=') for word in '''
    air=ink>navy>dusk moonlight=cream moonshade=sand cloud=indigo far=indigo mid=navy near=night road=dust front=ink
    band=plum light=flame ray=flame window=flame cloth=coral cloth2=cream'''.split())


def read_recipes(file):
    """name -> (width, height, colours, items)"""
    recipes = {}
    for line in lines(file):
        words = line.split()
        if line[0] != ' ':
            name, size, *words = words
            width, height = map(int, size.split('x'))
            recipes[name] = width, height, dict(DEFAULT_COLOURS), []
        for word in words:
            if '=' in word:
                recipes[name][2].update([word.split('=')])
            else:
                recipes[name][3].append(word)
    return recipes


RECIPES = read_recipes('places/pictures.txt')
TOWNS = read_recipes('places/towns.txt')


# ---------------------------------------------------------------- figures and lettering

def draw_figure(word, pose, on_ground):
    """'glim-aura-off' is a figure without these parts, 'Run.3/glad+shout' a clip, a time from 0 to 1 and a face."""
    name, *without = word.split('-')
    figure = Figure(' -'.join([FIGURE_RECIPES[name].strip(), *without])) if without else FIGURES[name]
    clip, t, face = re.fullmatch(r'([^./]*)(\.\d+)?/?(.*)', pose).groups()
    art = figure.drawing(('hero.' if figure.is_hero else 'beast.') + (clip or 'Idle'), float(t or 0), face)
    if not on_ground:
        return art
    return (light(70, 0, 420, 210, .5) if figure.is_hero else '') + ellipse(0, 0, 100, 28, INK, opacity=.42) + art


def lettering(text, painter):
    """'Lantern/latin' in glowing letters, slightly shifted and tilted; ~ leaves a gap for a lantern."""
    text, _, script = text.partition('/')
    letters, x, gap = [], 0, 6
    for i, letter in enumerate(text):
        drop, tilt = ((-2.5, -2.5), (1.5, 1.5), (0, -1), (2, 2.5))[i % 4]
        glyph = LETTERS[script].get(letter)
        if glyph is not None:
            letters.append((glyph.get('d'), x, drop, tilt))
        x += (58 if glyph is None else float(glyph.get('data-width'))) + gap
    middle = (x - gap) / 2
    art = ''.join(path(data, transform=f'translate({left - middle:g} {35 + drop:g}) rotate({tilt:g} 50 -35)')
                  for data, left, drop, tilt in letters)
    heart, mid, edge = GLOWS[painter.colours['light']]
    paper = linear_gradient((0, heart), (.45, mid), (1, edge), gradientUnits='userSpaceOnUse', y1=-88, y2=12)
    layers = ((INK, 25, 0, 2), (painter.fill('band'), 18, 0, 0), (INK, 10, 0, 1.2), (COLOURS['coral'], 2.6, 0, 0),
              (paper, 1.2, .9, -1.2))
    return ''.join(placed(art, x, y, fill=colour, stroke=colour, stroke_width=width) for colour, width, x, y in layers)


# ---------------------------------------------------------------- items that fill the picture, named like in recipes

def sky(width, height, colours):
    stops = ((i / (len(colours) - 1), COLOURS[colour]) for i, colour in enumerate(colours))
    return rect(0, 0, width, height, 0, linear_gradient(*stops))


def effect_sprite(name):
    """'dot.venom', or 'dot' in the usual light."""
    word, _, colour = name.partition('.')
    return effects.sprite(word, colour or 'flame')


def many(name, numbers, width, height):
    """many:dot.venom@40,.8,90: count, size and rotation of randomly scattered sprites; by default they are rotated
    randomly."""
    count, size, rotation = numbers + [1, 0][len(numbers) - 1:]
    rng = random.Random(f'{name} {count:.0f}')
    art = effect_sprite(name)
    return ''.join(placed(art, rng.uniform(0, width), rng.uniform(0, height), size * rng.uniform(.6, 1.3),
                          rotation or rng.uniform(0, 360), opacity=rng.uniform(.5, 1)) for _ in range(int(count)))


def fence(name, x, y, width, height):
    """fence:dot.venom@70,210,940,1500: sprites along the edge of a rectangle."""
    def divide(length):
        count = round(length / 38)
        return [i * length / count for i in range(count + 1)]
    positions = [(x + i, edge) for i in divide(width) for edge in (y, y + height)]
    positions += [(edge, y + i) for i in divide(height)[1:-1] for edge in (x, x + width)]
    return ''.join(placed(effect_sprite(name), *position, .5) for position in positions)


def stars(count, bottom, width):
    """stars@120,900: 120 stars above y = 900."""
    rng = random.Random(count)
    dots = ''.join(circle(rng.uniform(0, width), rng.uniform(0, bottom), rng.choice((2, 2, 3, 4)), COLOURS['cream'],
                          opacity=rng.uniform(.3, .9)) for _ in range(int(count)))
    spark = effect_sprite('spark4')
    return dots + ''.join(placed(spark, rng.uniform(0, width), rng.uniform(0, bottom), rng.uniform(.25, .6))
                          for _ in range(int(count) // 14))


def veil(from_left, from_bottom, width, height, colour):
    """Darkens the background of text: veil@600,0 from the left, veil@0,500 from below."""
    ends = {'x2': 1, 'y2': 0} if from_left else {'y1': 1, 'y2': 0}
    dark = linear_gradient((0, colour, .86), (.5, colour, .6), (1, colour, 0), **ends)
    return rect(0, height - from_bottom if from_bottom else 0, from_left or width, from_bottom or height, 0, dark)


def winding(width, height, painter):
    """The road on a map, two rows in opposite directions; tiles vertically without a seam."""
    depth, rng = height / DEPTH, random.Random(7)
    bends = (.18, .31), (.5, .28), (.82, .31), (.955, .55), (.82, .81), (.5, .78), (.18, .81), (.045, 1.05)
    road = [(x * width, (y + tile) * depth) for tile in (-1, 0, 1) for x, y in bends]
    patches = 'grass2', 'grass3', 'grass-lo'
    soft = {name: radial_gradient((.2, painter.fill(name), .8), (1, painter.fill(name), 0)) for name in patches}

    def tiled(art):
        return ''.join(group(art, transform=f'translate(0 {tile * depth:g})') for tile in (-1, 0, 1))

    def band(name, line_width, **attributes):
        return path(smooth_path(road), fill='none', stroke=painter.fill(name), stroke_width=line_width, **attributes)

    def stone(x, y, direction):
        y, size = y + rng.uniform(-46, 46), (rng.uniform(20, 36), rng.uniform(16, 24))
        return rect(x - 14, y - 9, *size, 9, painter.fill(rng.choice(('road2', 'road-lo', 'road2-hi'))), opacity=.4,
                    transform=f'rotate({direction:.0f} {x:.0f} {y:.0f})')
    grass = ''.join(ellipse(rng.uniform(0, width), rng.uniform(0, depth), rng.uniform(70, 230), rng.uniform(50, 130),
                            soft[rng.choice(patches)], opacity=.7) for _ in range(46))
    stones = ''.join(stone(*point) for point in sample_path(road[8:17], 21))
    return grounds.squashed(rect(0, 0, width, depth, 0, painter.fill('grass')) + tiled(grass)
                            + band('grass-lo', 158, opacity=.8) + band('road-lo', 140) + band('road', 126)
                            + band('road2', 64, opacity=.5) + tiled(stones))


# ---------------------------------------------------------------- recipes

def draw_item(word, painter, width, height):
    """An item of a recipe: name:variant@x,y,scale,rotation"""
    name, _, numbers = word.partition('@')
    name, _, variant = name.partition(':')
    numbers = [float(number) for number in numbers.split(',')] if numbers else []
    x, y, scale, rotation = numbers + [0, 0, 1, 0][len(numbers):]
    generators = {
        'many': lambda: many(variant, numbers, width, height),
        'stars': lambda: stars(x, y, width),
        'veil': lambda: veil(x, y, width, height, painter.fill('front')),
        'fence': lambda: fence(variant, x, y, scale, rotation),
        'haze': lambda: rect(0, 0, width, height, 0, painter.fill('cloud'), opacity=x),
        'winding': lambda: winding(width, height, painter),
        'light': lambda: light(x, y, 560 * scale, 280 * scale),
    }
    if name in generators:
        return generators[name]()
    if name == 'letters':
        art = lettering(variant, painter)
    elif name in RECIPES:  # another picture, such as the small version of a banner
        art = view(name)
    elif name in SCENERY:
        art = painter.draw(SCENERY[name])
    elif name in grounds.RECIPES:
        ground = grounds.ground(name)
        art = ground.art if variant == 'bare' else ground.scene()
    elif name in PROPS:
        art = Painter({**painter.colours, 'flame': variant or 'flame'}).draw(PROPS[name])  # lamppost:coal is not lit
    elif name.split('-')[0] in FIGURES:
        art = draw_figure(name, variant, painter.colours['air'] != 'none')
    elif name in effects.EFFECTS:
        art = effects.frame(name, float(variant))
    elif name in ICONS:
        art = icon(ICONS[name])
    else:
        art = effects.sprite(name, variant or 'flame')
    return placed(art, x, y, scale, rotation, style='mix-blend-mode:screen' if name == 'glow' else None)


def framed(art, width, height):
    """With a frame of its own."""
    return (clipped(rect(2, 2, width - 4, height - 4, 26, INK), art)
            + rect(3.5, 3.5, width - 7, height - 7, 25, 'none', **stroke(INK, 7))
            + inlay(9, 9, width - 18, height - 18, 20))


def rounded(art, width, height):
    """With round corners, for a frame that the screen draws."""
    return clipped(rect(0, 0, width, height, 32, INK), art)


EDGES = {'framed': framed, 'rounded': rounded}


@functools.cache
def view(name):
    """A picture without its frame."""
    width, height, colours, items = (RECIPES | TOWNS)[name]
    painter, air = Painter(colours), colours['air'].split('>')
    art = [draw_item(word, painter, width, height) for word in items if word not in EDGES]
    return ''.join([sky(width, height, air) if air != ['none'] else '', *art])


def drawing(name):
    width, height, _, items = RECIPES[name]
    art = view(name)
    for word in EDGES.keys() & set(items):
        art = EDGES[word](art, width, height)
    return art
