"""The shapes of the user interface: lacquer panels, wooden signs, lit paper, things of the festival street."""
import math

from colours import COLOURS, INK, mix
from icons import mark
from svg import box, clipped, disc, glow, group, oval, path, placed, slope

CREAM, AMBER, BRASS, CARVED, WHITE = '#fff3d6', '#ffcf6b', '#d9a24a', '#5e3430', '#ffffff'


def line(colour, width, **more):
    return {'stroke': colour, 'stroke_width': width, **more}


EDGE, FINE = line(INK, 6), line(INK, 3)


def surface(top, middle, bottom):
    return slope((0, top), (.55, middle), (1, bottom))


LACQUER = surface('#3a3470', '#2f2960', '#241e4a')
WOOD = surface('#c08458', '#a3683f', '#84503a')

# What a button says: its paper and the colour of its side. Lit paper does it, unlit paper is another choice.
BUTTONS = {
    'lit': (surface('#fff0b8', '#ffc65c', '#ff9a3d'), '#b4532c'),
    'unlit': (surface('#7d78c4', '#6661ae', '#514b98'), '#332d6b'),
    'danger': (surface('#f58a72', '#d24c50', '#a82f46'), '#8a2440'),
    'off': (surface('#5b567f', '#504b72', '#454066'), '#2e2a4a'),
}
LIT = BUTTONS['lit'][0]

# Lantern paper and festival cloth: light, middle, dark. Slate paper is a lantern that is still locked.
PAPERS = {
    'coral': ('#ffd0b0', '#f0764f', '#b8384a'),
    'green': ('#e6f7b0', '#6fb765', '#2c7a6c'),
    'blue': ('#d2f0ff', '#5a9fe8', '#3b55b0'),
    'gold': ('#fff3c0', '#ffc04e', '#e07a30'),
    'violet': ('#f3d8ff', '#a678ec', '#6540b4'),
    'slate': ('#8a86b2', '#5f5a8c', '#454070'),
}


def ring(count, x, y, radius, art):
    """art(i) as often as asked, around a middle, each turned outwards."""
    turned = (f'translate({x:g} {y:g}) rotate({i * 360 / count:g}) translate(0 {-radius:g})' for i in range(count))
    return ''.join(group(art(i), transform=place) for i, place in enumerate(turned))


def inlay(x, y, width, height, corner, colour=BRASS, thick=3, **more):
    return box(x, y, width, height, corner, 'none', **line(colour, thick, **more))


# ---------------------------------------------------------------- panels and signs

def panel(x, y, width, height):
    return (box(x, y + 8, width, height, 30, '#120d2b', opacity=.5) + box(x, y, width, height, 30, LACQUER, **EDGE)
            + inlay(x + 9, y + 9, width - 18, height - 18, 21))


def board(x, y, width, height):
    """Wood of any size, for a message that pops up over everything."""
    return (box(x, y + 7, width, height, 24, '#120d2b', opacity=.5) + box(x, y, width, height, 24, WOOD, **EDGE)
            + inlay(x + 9, y + 9, width - 18, height - 18, 16, CARVED))


def story_paper(x, y, width, height):
    """Cream paper in a wooden frame, for speech."""
    return (box(x, y + 8, width, height, 28, '#120d2b', opacity=.5) + box(x, y, width, height, 28, WOOD, **EDGE)
            + box(x + 11, y + 11, width - 22, height - 22, 18, '#fdf0cf', **line(CARVED, 3)))


def title(x, y, width):
    """A wooden sign over the upper edge of a panel."""
    return box(x, y, width, 76, 20, WOOD, **EDGE) + inlay(x + 8, y + 8, width - 16, 60, 13, CARVED)


def sign(x, y, width):
    """A small wooden label."""
    return box(x, y, width, 46, 13, WOOD, **EDGE)


def ribbon(x, y, width, paper):
    """Festival cloth behind the word for a victory or a defeat; x is its middle."""
    light, cloth, dark = PAPERS[paper]
    half = width / 2
    tail = path(f'M{-half:g} {y + 26:g}h96v74h-96l26-37z', fill=dark, **EDGE)
    fold = path(f'M{52 - half:g} {y + 100:g}h40v-30h-40z', fill=INK, **EDGE)
    sides = ''.join(group(art, transform=f'translate({x:g} 0) scale({side} 1)')
                    for art in (tail, fold) for side in (1, -1))
    left, right = x - half + 64, x + half - 64
    seams = path(f'M{left:g} {y + 14:g}H{right:g}M{left:g} {y + 72:g}H{right:g}', **line(light, 5))
    return sides + box(x - half + 52, y, width - 104, 86, 12, cloth, **EDGE) + seams


def banner(paper):
    """Cloth across the whole screen when a boss comes, falls or stays; 64 wide, without ends."""
    light, cloth, dark = PAPERS[paper]
    return box(-6, 3, 76, 170, 0, dark, **EDGE) + box(-6, 18, 76, 8, 0, light) + box(-6, 150, 76, 8, 0, light)


def row(x, y, width, height, done=False):
    """One line of a list; a finished one lies deeper."""
    shine = '' if done else box(x + 14, y + 6, width - 28, 4, 2, WHITE, opacity=.18)
    return box(x, y, width, height, 20, '#2a2552' if done else '#3f397c', **EDGE) + shine


def bubble(x, y, width, height, own=False):
    """Chat: own words in lit paper with the tail right, others left."""
    fill = '#ffd98a' if own else '#4a4490'
    at, lean = (x + width - 26, 1) if own else (x + 26, -1)
    tail = f'M{at:g} {y + height - 6:g}l{lean * 12} 26l{lean * -40} -26z'
    return path(tail, fill=fill, **EDGE) + box(x, y, width, height, 22, fill, **EDGE) + path(tail, fill=fill)


def plate(x, y, width, colour):
    """A skill calls its name: the icon left, the words right."""
    return (box(x + 44, y + 14, width - 44, 62, 18, '#171233', **EDGE)
            + inlay(x + 50, y + 20, width - 56, 50, 13, colour)
            + box(x, y, 90, 90, 25, mix(colour, INK, .35), **EDGE) + inlay(x + 5, y + 5, 80, 80, 20, colour, 5))


# ---------------------------------------------------------------- what one presses

def button(x, y, width, height, kind, pressed=False):
    """Paper on a wooden side; a pressed one stands lower and darker."""
    paper, side = BUTTONS[kind]
    corner, top = min(26, height / 2), y + 6 * pressed
    deep = y + height + 8 - top
    ribs = ''.join(path(f'M{x + 10:g} {top + height * part:g}H{x + width - 10:g}', **line(side, 3, opacity=.2))
                   for part in (.3, .64))
    shine = (box(x, top, width, height, corner, side, opacity=.32) if pressed
             else box(x + 12, y + 6, width - 24, 6, 3, WHITE, opacity=.45))
    return (box(x, top, width, deep, corner, side, **EDGE) + box(x, top, width, height, corner, paper) + ribs + shine
            + box(x, top, width, deep, corner, 'none', **EDGE))


def tab(x, y, width, fill):
    return box(x, y, width, 72, 22, fill, **EDGE)


def tile(x, y, size, pressed=False):
    """A square lacquer button for a menu icon."""
    return (box(x, y, size, size, size * .3, '#221c48' if pressed else '#2b2559', **EDGE)
            + inlay(x + 7, y + 7, size - 14, size - 14, size * .23, AMBER if pressed else BRASS))


def toggle(x, y, on):
    return (box(x, y, 104, 52, 26, '#5fb765' if on else '#3a3560', **EDGE)
            + disc(x + (78 if on else 26), y + 26, 21, '#fff8ea' if on else '#8d88b4', **EDGE))


def checkbox(x, y, on):
    inside = mark('tick', x + 24, y + 20, 50, 'lime') if on else inlay(x + 6, y + 6, 34, 34, 8, '#5d57a0')
    return box(x, y, 46, 46, 13, '#1a1538', **EDGE) + inside


def cross(x, y):
    """Closes a pop-up."""
    return (disc(x, y, 34, BUTTONS['danger'][0], **EDGE)
            + path(f'M{x - 12:g} {y - 12:g}l24 24m0-24l-24 24', **line(CREAM, 9)))


def arrow(x, y):
    """Turns a page; points to the right."""
    return placed(path('M-16-32L24-4q5 4 0 8L-16 32q-8 4-8-6v-52q0-10 8-6z', fill=LIT, **EDGE), x, y)


def knob(x, y):
    return disc(x, y, 24, LIT, **EDGE) + disc(x, y, 9, '#fff8ea')


def stick(x, y):
    """The ground of the joystick."""
    return disc(x, y, 104, '#171233', opacity=.5) + disc(x, y, 104, 'none', **line(BRASS, 4, opacity=.8))


def entry(x, y, width, height, writing=False):
    """Where the player writes."""
    return (box(x, y, width, height, 16, '#1a1538', **EDGE)
            + inlay(x + 6, y + 6, width - 12, height - 12, 11, AMBER if writing else '#5d57a0'))


# ---------------------------------------------------------------- gauges, cards, marks

def trough(height):
    """The frame of a gauge, 64 wide."""
    return box(0, 0, 64, height + 8, height / 2 + 4, INK) + box(4, 4, 56, height, height / 2, '#2a2450')


def filling(height, width=56):
    """What fills a gauge; white, to be coloured."""
    half = height / 2
    corner = f'a{half:g} {half:g} 0 0 1 {-half:g}'
    shade = f'M0 {half:g}h{width}{corner} {half:g}h{height - width:g}{corner} {-half:g}z'
    return box(0, 0, width, height, half, WHITE) + path(shade, fill=INK, opacity=.14)


def frame(x, y, size, rarity):
    """Ground and frame of a card; the picture lies on it."""
    inner, colour = size / 1.11, COLOURS[f'rarity{rarity}']
    place = x + inner * .055, y + inner * .055, inner, inner, inner * .24
    ground = surface(*(mix(colour, '#2b2458', part) for part in (.8, .62, .2)))
    return box(*place, ground, **line(INK, inner * .11)) + inlay(*place, colour, inner * .055)


def slot(x, y, size, lit=False):
    """An empty place in the party."""
    return (box(x, y, size, size, size * .24, '#1a1538', opacity=.8, **EDGE)
            + inlay(x + 6, y + 6, size - 12, size - 12, size * .19, AMBER if lit else '#5d57a0', 4,
                    stroke_dasharray=None if lit else '12 11'))


def halo(x, y, size, colour, reach):
    """Light around a card."""
    return ''.join(inlay(x - far, y - far, size + 2 * far, size + 2 * far, size * .24 + far, colour, reach / 3,
                         opacity=.75 - .68 * part) for part in (.05, .3, .55, .8) for far in [reach * part])


def glint(x, y, size):
    """The flash on a card that has just come: its frame shines, and its face can be seen."""
    inner = size / 1.11
    return ''.join(box(x + far, y + far, size - 2 * far, size - 2 * far, inner * .27 - far * .6, 'none',
                       **line(WHITE, inner * .07, opacity=seen))
                   for far, seen in ((inner * .05, .95), (inner * .1, .4), (inner * .15, .2))
                   ) + box(x + inner * .05, y + inner * .05, inner, inner, inner * .24, WHITE, opacity=.16)


def dot(x, y, radius):
    """News."""
    return (disc(x, y, radius, '#ff5a4a', **line(INK, 5))
            + disc(x + radius * .25, y - radius * .3, radius * .25, WHITE))


def spinner(x, y):
    """Eight small flames that come up one after the other."""
    flame = 'M2-18C13-7 16 2 13 10C10 17 5 19 0 19C-9 19-15 13-13 4C-12-3-7-5-6-11C0-8 3-11 2-18Z'
    return ring(8, x, y, 42, lambda i: placed(path(flame, fill=AMBER), 0, 0, .5 + i * .055, opacity=.2 + i * .11))


def rays(radius, count=16):
    """The light behind a success; white, to be coloured, added and turned."""
    def corner(place):
        angle = place * 2 * math.pi / count
        return f'{radius * math.cos(angle):.0f} {radius * math.sin(angle):.0f}'
    light = glow((.05, WHITE), (1, WHITE, 0), gradientUnits='userSpaceOnUse', cx=0, cy=0, r=radius)
    beams = ''.join(f'M0 0L{corner(i - .25)}L{corner(i + .25)}Z' for i in range(count))
    return placed(path(beams, fill=light), radius, radius)


def halo_rays(radius):
    """The same around a bright middle, from candlelight to dusk."""
    core = glow((0, '#fff6d0'), (.3, '#e8c9a8', .55), (1, '#8b62d9', 0))
    return disc(radius, radius, radius * .8, core) + rays(radius)


# ---------------------------------------------------------------- the street

def lantern(x, y, paper):
    """A menu button, 208 x 200: a lit paper lantern on a cord."""
    light, middle, dark = PAPERS[paper]
    shape = f'M{x - 58:g} {y - 78:g}c-40 16-46 132-4 156h124c42-24 36-140-4-156z'
    fill = glow((0, light), (.55, middle), (1, dark), cy=.42, r=.62)
    ribs = [path(f'M{x - 110:g} {y + down:g}q110 24 220 0') for down in (-52, -24, 4, 32, 58)]
    return (path(f'M{x:g} {y - 146:g}v60', **EDGE) + path(shape, fill=fill)
            + clipped(path(shape), group(*ribs, fill='none', **line(dark, 3.5, opacity=.55)))
            + path(shape, fill='none', **line(INK, 7))
            + box(x - 46, y - 96, 92, 20, 8, '#f4b63f', **EDGE) + box(x - 50, y + 74, 100, 18, 8, '#f4b63f', **EDGE))


def shine(paper):
    """The paint of the light around a lantern."""
    colour = PAPERS[paper][1]
    return glow((.3, colour, .55), (1, colour, 0))


def beam(x, y, width):
    """The upper edge of a sheet: tabs and signs hang from it."""
    return box(x, y, width, 28, 0, WOOD, **EDGE) + path(f'M{x:g} {y + 7:g}h{width:g}', **line('#e0aa74', 4, opacity=.6))


def awning(x, y, width, height):
    """The striped cloth over a market stall."""
    count = round(width / 46)
    stripe, half = width / count, width / count / 2
    drop = height - half
    cloth = ''.join(path(f'M{x + i * stripe:g} {y:g}h{stripe:g}v{drop:g}a{half:g} {half:g} 0 0 1 {-stripe:g} 0z',
                         fill=('#ee6a4a', '#fff0cf')[i % 2]) for i in range(count))
    hem = f'a{half:g} {half:g} 0 0 0 {stripe:g} 0' * count
    return (cloth + path(f'M{x:g} {y:g}v{drop:g}{hem}V{y:g}z', fill='none', **EDGE)
            + path(f'M{x + 8:g} {y + 9:g}h{width - 16:g}', **line(WHITE, 5, opacity=.35)))


def stall(x, y, width, height, counter=0, fill='#3a3474'):
    """A product for sale: cloth above, lacquer behind the goods or none for a picture, a wooden counter below."""
    edge = y + height - counter
    wood = box(x, edge, width, counter, 26, WOOD, **EDGE) + box(x, edge - 4, width, 26, 0, '#c08458', **EDGE)
    return (box(x, y + 14, width, height - 14, 26, fill, **EDGE) + (wood if counter else '')
            + awning(x, y, width, 62 if counter else 54))


def string(way):
    """A cord with light in it; white, to be coloured."""
    return ''.join(path(way, fill='none', **line(colour, width)) for colour, width in ((INK, 13), (WHITE, 6)))


# ---------------------------------------------------------------- towers, boards, chance

WINDOWS = [f'M{x} 115v-38q0-24 22-24t22 24v38z' for x in (49, 307)]


def storey(wall, light):
    """One floor of a tower, 400 x 200; the words stand on the sign."""
    bricks = ''.join(path(f'M{x} {y}h44', **line(INK, 4, opacity=.2))
                     for x, y in ((39, 65), (313, 79), (51, 129), (303, 141), (39, 167), (319, 33)))
    windows = ''.join(path(window, fill=light, **EDGE) for window in WINDOWS)
    return (box(17, 15, 366, 182, 6, wall, **EDGE) + bricks + windows
            + box(3, 3, 394, 24, 9, mix(wall, CREAM, .25), **EDGE) + sign(111, 125, 178)
            + mark('lamplet', 200, 79, 74, 'flame'))


def lodgers(*figures):
    """Monsters that look out of the windows of a tower floor, the second one to the left."""
    out = ''
    for window, figure, x, y, size in zip(WINDOWS, figures, (71, 329), (114, 122), (.19, -.19)):
        inside = path(window, fill='#2b2458') + placed(figure.drawing(), x, y, size)
        out += clipped(path(window), inside) + path(window, fill='none', **EDGE)
    return out


def festoon():
    """Over a floor that is cleared: warm windows, a string of lamps, a tick."""
    warm = ''.join(path(window, fill='#ffe08a', **EDGE) for window in WINDOWS)
    lamps = ''.join(path(f'M{x} {y}v8', **FINE) + oval(x, y + 18, 10, 11.5, colour, **FINE) for x, y, colour in (
        (36, 40, '#ff9c80'), (120, 58, '#ffcf6b'), (160, 62, '#98ecc0'),
        (240, 62, '#ffcf6b'), (280, 58, '#ff9c80'), (364, 40, '#98ecc0')))
    return warm + path('M10 27Q200 96 390 27', fill='none', **FINE) + lamps + mark('tick', 350, 130, 72, 'lime')


def cell(x, y):
    """A field of the dice board."""
    return (box(x, y + 10, 124, 104, 24, '#332d6b', **EDGE) + box(x, y, 124, 102, 24, '#7d78c4', **EDGE)
            + box(x + 10, y + 9, 104, 82, 17, '#5b55a6'))


def footing(x, y, lit):
    """A place for a hero on the ground."""
    ground = oval(x, y, 68, 38, AMBER, opacity=.35) if lit else oval(x, y, 68, 38, '#171233', opacity=.5)
    edge = line(AMBER, 5) if lit else line('#7d78c4', 5, stroke_dasharray='14 12')
    return ground + oval(x, y, 68, 38, 'none', **edge)


def wheel(x, y, radius, count=15):
    """The wheel of fortune: a field for each prize, lamps on the rim."""
    angle = math.pi / count
    across, along = radius * math.sin(angle), radius - radius * math.cos(angle)

    def field(i):
        return path(f'M0 {radius}L{-across:g} {along:g}A{radius} {radius} 0 0 1 {across:g} {along:g}z',
                    fill=COLOURS[('coral', 'cream', 'blue')[i % 3]])

    def lamp(i):
        return disc(0, 0, 9, '#fffbe6' if i % 2 else AMBER, **line(INK, 4))
    return (disc(x, y, radius + 34, WOOD, **EDGE) + ring(count, x, y, radius, field)
            + disc(x, y, radius, 'none', **EDGE) + ring(2 * count, x, y, radius + 17, lamp))


def hub(x, y, radius=100, word='glimface', colour='cream'):
    """The middle of the wheel, with a face or another mark."""
    return (disc(x, y, radius, LIT, **EDGE) + disc(x, y, radius - 16, 'none', **line('#b4532c', 5))
            + mark(word, x, y, radius * 1.25, colour))
