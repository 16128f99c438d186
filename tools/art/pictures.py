"""The title, banners, backgrounds and story pictures, from recipes."""
import functools
import random
import re

import effects
import grounds
from colours import COLOURS, GLOWS, INK
from figures import FIGURES, RECIPES as FIGURE_RECIPES, Figure
from grounds import DEPTH, PROPS, curve, light, walk
from icons import ICONS, icon
from painter import Painter
from shapes import inlay, line
from sources import drawings_of, lines
from svg import box, clipped, disc, glow, group, oval, path, placed, slope

SCENERY = {drawing.get('id'): drawing for file in ('scenery', 'towns')
           for drawing in drawings_of(f'places/{file}.svg')}
LETTERS = {script.get('id'): {letter.get('data-letter'): letter for letter in script}
           for script in drawings_of('places/letters.svg')}

# What a role looks like when a recipe doesn't say.
USUAL = dict(word.split('=') for word in '''
    air=ink>navy>dusk moonlight=cream moonshade=sand cloud=indigo far=indigo mid=navy near=night road=dust front=ink
    band=plum light=flame ray=flame window=flame cloth=coral cloth2=cream'''.split())


def read_recipes(file):
    """name -> (width, height, colours, things)"""
    recipes = {}
    for line in lines(file):
        words = line.split()
        if line[0] != ' ':
            name, size, *words = words
            width, height = map(int, size.split('x'))
            recipes[name] = width, height, dict(USUAL), []
        for word in words:
            if '=' in word:
                recipes[name][2].update([word.split('=')])
            else:
                recipes[name][3].append(word)
    return recipes


RECIPES = read_recipes('places/pictures.txt')
TOWNS = read_recipes('places/towns.txt')


# ---------------------------------------------------------------- figures and letters

def figure(word, moment, lit):
    """A figure, on its shadow and in its light where there is a ground."""
    word, *without = word.split('-')
    who = Figure(' -'.join([FIGURE_RECIPES[word].strip(), *without])) if without else FIGURES[word]
    clip, part, face = re.fullmatch(r'([^./]*)(\.\d+)?/?(.*)', moment).groups()
    art = who.drawing(('hero.' if who.is_hero else 'beast.') + (clip or 'Idle'), float(part or 0), face)
    if not lit:
        return art
    return (light(70, 0, 420, 210, .5) if who.is_hero else '') + oval(0, 0, 100, 28, INK, opacity=.42) + art


def lettering(words, paint):
    """'Lantern/latin' in letters that glow like lantern paper, a little out of line; ~ keeps a place for a lantern."""
    words, _, script = words.partition('/')
    row, x, gap = [], 0, 6
    for i, letter in enumerate(words):
        drop, tilt = ((-2.5, -2.5), (1.5, 1.5), (0, -1), (2, 2.5))[i % 4]
        outline = LETTERS[script].get(letter)
        if outline is not None:
            row.append((outline.get('d'), x, drop, tilt))
        x += (58 if outline is None else float(outline.get('data-width'))) + gap
    middle = (x - gap) / 2
    letters = ''.join(path(line, transform=f'translate({at - middle:g} {35 + drop:g}) rotate({tilt:g} 50 -35)')
                      for line, at, drop, tilt in row)
    heart, mid, edge = GLOWS[paint.colours['light']]
    paper = slope((0, heart), (.45, mid), (1, edge), gradientUnits='userSpaceOnUse', y1=-88, y2=12)
    layers = ((INK, 25, 0, 2), (paint.tone('band'), 18, 0, 0), (INK, 10, 0, 1.2), (COLOURS['coral'], 2.6, 0, 0),
              (paper, 1.2, .9, -1.2))
    return ''.join(placed(letters, x, y, fill=colour, stroke=colour, stroke_width=width)
                   for colour, width, x, y in layers)


# ---------------------------------------------------------------- what fills a whole picture

def sky(width, height, tones):
    return box(0, 0, width, height, 0, slope(*((i / (len(tones) - 1), COLOURS[tone]) for i, tone in enumerate(tones))))


def small_light(what):
    """'dot.venom', or 'dot' in the usual light."""
    word, _, colour = what.partition('.')
    return effects.picture(word, colour or 'flame')


def many(what, place, width, height):
    """many:dot.venom@40,.8: so many pictures of effects, anywhere; without a turn they lie as they fell."""
    count, size, turn = place + [1, 0][len(place) - 1:]
    rng = random.Random(f'{what} {count:.0f}')
    art = small_light(what)
    return ''.join(placed(art, rng.uniform(0, width), rng.uniform(0, height), size * rng.uniform(.6, 1.3),
                          turn or rng.uniform(0, 360), opacity=rng.uniform(.5, 1)) for _ in range(int(count)))


def fence(what, x, y, width, height):
    """fence:dot.venom@70,210,940,1500: lights around a place."""
    def along(side):
        count = round(side / 38)
        return [i * side / count for i in range(count + 1)]
    places = [(x + i, at) for i in along(width) for at in (y, y + height)]
    places += [(at, y + i) for i in along(height)[1:-1] for at in (x, x + width)]
    return ''.join(placed(small_light(what), *place, .5) for place in places)


def stars(count, lowest, width):
    """stars@120,900: down to there."""
    rng = random.Random(count)
    dots = ''.join(disc(rng.uniform(0, width), rng.uniform(0, lowest), rng.choice((2, 2, 3, 4)), COLOURS['cream'],
                        opacity=rng.uniform(.3, .9)) for _ in range(int(count)))
    spark = small_light('spark4')
    return dots + ''.join(placed(spark, rng.uniform(0, width), rng.uniform(0, lowest), rng.uniform(.25, .6))
                          for _ in range(int(count) // 14))


def veil(wide, high, width, height, colour):
    """Calm ground for words: veil@600,0 from the left, veil@0,500 from below."""
    ends = {'x2': 1, 'y2': 0} if wide else {'y1': 1, 'y2': 0}
    dark = slope((0, colour, .86), (.5, colour, .6), (1, colour, 0), **ends)
    return box(0, height - high if high else 0, wide or width, high or height, 0, dark)


def winding(width, height, paint):
    """A road on a map: two rows, there and back; it goes on above and below without a seam."""
    deep, rng = height / DEPTH, random.Random(7)
    turn = (.18, .31), (.5, .28), (.82, .31), (.955, .55), (.82, .81), (.5, .78), (.18, .81), (.045, 1.05)
    road = [(x * width, (y + k) * deep) for k in (-1, 0, 1) for x, y in turn]
    tones = 'grass2', 'grass3', 'grass-lo'
    soft = {tone: glow((.2, paint.tone(tone), .8), (1, paint.tone(tone), 0)) for tone in tones}

    def again(art):
        return ''.join(group(art, transform=f'translate(0 {k * deep:g})') for k in (-1, 0, 1))

    def line(tone, thick, **more):
        return path(curve(road), fill='none', stroke=paint.tone(tone), stroke_width=thick, **more)

    def stone(x, y, turned):
        y, size = y + rng.uniform(-46, 46), (rng.uniform(20, 36), rng.uniform(16, 24))
        return box(x - 14, y - 9, *size, 9, paint.tone(rng.choice(('road2', 'road-lo', 'road2-hi'))), opacity=.4,
                   transform=f'rotate({turned:.0f} {x:.0f} {y:.0f})')
    patches = ''.join(oval(rng.uniform(0, width), rng.uniform(0, deep), rng.uniform(70, 230), rng.uniform(50, 130),
                           soft[rng.choice(tones)], opacity=.7) for _ in range(46))
    stones = ''.join(stone(*place) for place in walk(road[8:17], 21))
    return grounds.squashed(box(0, 0, width, deep, 0, paint.tone('grass')) + again(patches)
                            + line('grass-lo', 158, opacity=.8) + line('road-lo', 140) + line('road', 126)
                            + line('road2', 64, opacity=.5) + again(stones))


# ---------------------------------------------------------------- recipes

def thing(word, paint, width, height):
    """word:moment@x,y,size,turn"""
    name, _, place = word.partition('@')
    name, _, moment = name.partition(':')
    place = [float(value) for value in place.split(',')] if place else []
    x, y, size, turn = place + [0, 0, 1, 0][len(place):]
    whole = {
        'many': lambda: many(moment, place, width, height),
        'stars': lambda: stars(x, y, width),
        'veil': lambda: veil(x, y, width, height, paint.tone('front')),
        'fence': lambda: fence(moment, x, y, size, turn),
        'haze': lambda: box(0, 0, width, height, 0, paint.tone('cloud'), opacity=x),
        'winding': lambda: winding(width, height, paint),
        'light': lambda: light(x, y, 560 * size, 280 * size),
    }
    if name in whole:
        return whole[name]()
    if name == 'letters':
        art = lettering(moment, paint)
    elif name in RECIPES:  # a picture in a picture, as the small twins are
        art = view(name)
    elif name in SCENERY:
        art = paint.draw(SCENERY[name])
    elif name in grounds.RECIPES:
        ground = grounds.ground(name)
        art = ground.art if moment == 'bare' else ground.scene()
    elif name in PROPS:
        art = Painter({**paint.colours, 'flame': moment or 'flame'}).draw(PROPS[name])  # lamppost:coal has gone out
    elif name.split('-')[0] in FIGURES:
        art = figure(name, moment, paint.colours['air'] != 'none')
    elif name in effects.EFFECTS:
        art = effects.moment(name, float(moment))
    elif name in ICONS:
        art = icon(ICONS[name])
    else:
        art = effects.picture(name, moment or 'flame')
    return placed(art, x, y, size, turn, style='mix-blend-mode:screen' if name == 'glow' else None)


def framed(art, width, height):
    """A view on a panel."""
    return (clipped(box(2, 2, width - 4, height - 4, 26, INK), art)
            + box(3.5, 3.5, width - 7, height - 7, 25, 'none', **line(INK, 7)) + inlay(9, 9, width - 18, height - 18, 20))


def rounded(art, width, height):
    """For a frame that the screen puts around it."""
    return clipped(box(0, 0, width, height, 32, INK), art)


EDGES = {'framed': framed, 'rounded': rounded}


@functools.cache
def view(name):
    """What is on a picture, without its edge."""
    width, height, colours, things = (RECIPES | TOWNS)[name]
    paint, air = Painter(colours), colours['air'].split('>')
    art = [thing(word, paint, width, height) for word in things if word not in EDGES]
    return ''.join([sky(width, height, air) if air != ['none'] else '', *art])


def drawing(name):
    width, height, _, things = RECIPES[name]
    art = view(name)
    for word in EDGES.keys() & set(things):
        art = EDGES[word](art, width, height)
    return art
