"""Draws the widgets of the user interface: lacquer panels, wooden signs, buttons of lit paper, festival decorations.

Functions take x, y and the size of the shape; its outline reaches 3 units further.
"""
import math

from colours import COLOURS, INK, mix
from icons import emblem
from svg import circle, clipped, ellipse, group, linear_gradient, path, placed, radial_gradient, rect

CREAM, AMBER, BRASS, CARVED, WHITE = '#fff3d6', '#ffcf6b', '#d9a24a', '#5e3430', '#ffffff'


def stroke(colour, width, **attributes):
    return {'stroke': colour, 'stroke_width': width, **attributes}


EDGE, FINE = stroke(INK, 6), stroke(INK, 3)


def vertical_gradient(top, middle, bottom):
    return linear_gradient((0, top), (.55, middle), (1, bottom))


LACQUER = vertical_gradient('#3a3470', '#2f2960', '#241e4a')
WOOD = vertical_gradient('#c08458', '#a3683f', '#84503a')

# Button style -> fill and colour of the lower edge. Primary buttons are lit, secondary ones unlit.
BUTTONS = {
    'lit': (vertical_gradient('#fff0b8', '#ffc65c', '#ff9a3d'), '#b4532c'),
    'unlit': (vertical_gradient('#7772be', '#5f5aa7', '#4c4693'), '#332d6b'),
    'danger': (vertical_gradient('#f58a72', '#d24c50', '#a82f46'), '#8a2440'),
    'off': (vertical_gradient('#5b567f', '#504b72', '#454066'), '#2e2a4a'),
}
LIT = BUTTONS['lit'][0]

# Lantern paper and festival cloth: light, middle, dark. Slate is for locked lanterns.
PAPERS = {
    'coral': ('#ffd0b0', '#f0764f', '#b8384a'),
    'green': ('#e6f7b0', '#6fb765', '#2c7a6c'),
    'blue': ('#d2f0ff', '#5a9fe8', '#3b55b0'),
    'gold': ('#fff3c0', '#ffc04e', '#e07a30'),
    'violet': ('#f3d8ff', '#a678ec', '#6540b4'),
    'slate': ('#8a86b2', '#5f5a8c', '#454070'),
}


def radial_array(count, x, y, radius, art):
    """Copies of art(i) on a circle, each rotated outwards."""
    transforms = (f'translate({x:g} {y:g}) rotate({i * 360 / count:g}) translate(0 {-radius:g})' for i in range(count))
    return ''.join(group(art(i), transform=transform) for i, transform in enumerate(transforms))


def inlay(x, y, width, height, radius, colour=BRASS, line_width=3, **attributes):
    """A rounded rectangle without fill."""
    return rect(x, y, width, height, radius, 'none', **stroke(colour, line_width, **attributes))


# ---------------------------------------------------------------- panels and signs

def panel(x, y, width, height):
    return (rect(x, y + 8, width, height, 30, '#120d2b', opacity=.5) + rect(x, y, width, height, 30, LACQUER, **EDGE)
            + inlay(x + 9, y + 9, width - 18, height - 18, 21))


def board(x, y, width, height):
    """A wooden panel, for messages above all other windows."""
    return (rect(x, y + 7, width, height, 24, '#120d2b', opacity=.5) + rect(x, y, width, height, 24, WOOD, **EDGE)
            + inlay(x + 9, y + 9, width - 18, height - 18, 16, CARVED))


def story_paper(x, y, width, height):
    """Cream paper in a wooden frame, for dialogues."""
    return (rect(x, y + 8, width, height, 28, '#120d2b', opacity=.5) + rect(x, y, width, height, 28, WOOD, **EDGE)
            + rect(x + 11, y + 11, width - 22, height - 22, 18, '#fdf0cf', **stroke(CARVED, 3)))


def title(x, y, width):
    """A wooden sign over the upper edge of a panel."""
    return rect(x, y, width, 76, 20, WOOD, **EDGE) + inlay(x + 8, y + 8, width - 16, 60, 13, CARVED)


def sign(x, y, width):
    """A small wooden label."""
    return rect(x, y, width, 46, 13, WOOD, **EDGE)


def ribbon(x, y, width, paper):
    """Cloth behind the title of a victory or a defeat; x is its middle."""
    light, cloth, dark = PAPERS[paper]
    half = width / 2
    tail = path(f'M{-half:g} {y + 26:g}h96v74h-96l26-37z', fill=dark, **EDGE)
    fold = path(f'M{52 - half:g} {y + 100:g}h40v-30h-40z', fill=INK, **EDGE)
    sides = ''.join(group(art, transform=f'translate({x:g} 0) scale({side} 1)')
                    for art in (tail, fold) for side in (1, -1))
    left, right = x - half + 64, x + half - 64
    seams = path(f'M{left:g} {y + 14:g}H{right:g}M{left:g} {y + 72:g}H{right:g}', **stroke(light, 5))
    return sides + rect(x - half + 52, y, width - 104, 86, 12, cloth, **EDGE) + seams


def banner(paper):
    """Cloth across the screen behind announcements; 64 wide, without ends."""
    light, cloth, dark = PAPERS[paper]
    return rect(-6, 3, 76, 170, 0, dark, **EDGE) + rect(-6, 18, 76, 8, 0, light) + rect(-6, 150, 76, 8, 0, light)


def list_row(x, y, width, height, done=False):
    """A list item; a finished one is darker."""
    highlight = '' if done else rect(x + 14, y + 6, width - 28, 4, 2, WHITE, opacity=.18)
    return rect(x, y, width, height, 20, '#2a2552' if done else '#3f397c', **EDGE) + highlight


def chat_bubble(x, y, width, height, own=False):
    """The player's own messages are lighter and have the tail on the right."""
    fill = '#ffd98a' if own else '#4a4490'
    tail_x, side = (x + width - 26, 1) if own else (x + 26, -1)
    tail = f'M{tail_x:g} {y + height - 6:g}l{side * 12} 26l{side * -40} -26z'
    return path(tail, fill=fill, **EDGE) + rect(x, y, width, height, 22, fill, **EDGE) + path(tail, fill=fill)


def skill_plate(x, y, width, colour):
    """Announces a skill in battle: the icon left, its name right."""
    return (rect(x + 44, y + 14, width - 44, 62, 18, '#171233', **EDGE)
            + inlay(x + 50, y + 20, width - 56, 50, 13, colour)
            + rect(x, y, 90, 90, 25, mix(colour, INK, .35), **EDGE) + inlay(x + 5, y + 5, 80, 80, 20, colour, 5))


# ---------------------------------------------------------------- buttons and input

def button(x, y, width, height, kind, pressed=False):
    """A pressed button is lower and darker."""
    fill, side = BUTTONS[kind]
    radius, top = min(26, height / 2), y + 6 * pressed
    full_height = y + height + 8 - top
    ribs = ''.join(path(f'M{x + 10:g} {top + height * offset:g}H{x + width - 10:g}', **stroke(side, 3, opacity=.2))
                   for offset in (.3, .64))
    light = (rect(x, top, width, height, radius, side, opacity=.32) if pressed
             else rect(x + 12, y + 6, width - 24, 6, 3, WHITE, opacity=.45))
    return (rect(x, top, width, full_height, radius, side, **EDGE) + rect(x, top, width, height, radius, fill) + ribs
            + light + rect(x, top, width, full_height, radius, 'none', **EDGE))


def tab(x, y, width, fill):
    return rect(x, y, width, 72, 22, fill, **EDGE)


def tile(x, y, size, pressed=False):
    """A square lacquer button for a menu icon."""
    return (rect(x, y, size, size, size * .3, '#221c48' if pressed else '#2b2559', **EDGE)
            + inlay(x + 7, y + 7, size - 14, size - 14, size * .23, AMBER if pressed else BRASS))


def toggle(x, y, on):
    return (rect(x, y, 104, 52, 26, '#5fb765' if on else '#3a3560', **EDGE)
            + circle(x + (78 if on else 26), y + 26, 21, '#fff8ea' if on else '#8d88b4', **EDGE))


def checkbox(x, y, on):
    inside = emblem('tick', x + 24, y + 20, 50, 'lime') if on else inlay(x + 6, y + 6, 34, 34, 8, '#5d57a0')
    return rect(x, y, 46, 46, 13, '#1a1538', **EDGE) + inside


def close_button(x, y):
    return (circle(x, y, 34, BUTTONS['danger'][0], **EDGE)
            + path(f'M{x - 12:g} {y - 12:g}l24 24m0-24l-24 24', **stroke(CREAM, 9)))


def arrow(x, y):
    """For the next page."""
    return placed(path('M-16-32L24-4q5 4 0 8L-16 32q-8 4-8-6v-52q0-10 8-6z', fill=LIT, **EDGE), x, y)


def knob(x, y):
    return circle(x, y, 24, LIT, **EDGE) + circle(x, y, 9, '#fff8ea')


def joystick_base(x, y):
    return circle(x, y, 104, '#171233', opacity=.5) + circle(x, y, 104, 'none', **stroke(BRASS, 4, opacity=.8))


def text_field(x, y, width, height, focused=False):
    return (rect(x, y, width, height, 16, '#1a1538', **EDGE)
            + inlay(x + 6, y + 6, width - 12, height - 12, 11, AMBER if focused else '#5d57a0'))


# ---------------------------------------------------------------- progress bars, cards, markers

def gauge_frame(height):
    """The background of a progress bar or slider, 64 wide."""
    return rect(0, 0, 64, height + 8, height / 2 + 4, INK) + rect(4, 4, 56, height, height / 2, '#2a2450')


def gauge_fill(height, width=56):
    """The fill of a progress bar; white, to be tinted."""
    half = height / 2
    corner = f'a{half:g} {half:g} 0 0 1 {-half:g}'
    shade = f'M0 {half:g}h{width}{corner} {half:g}h{height - width:g}{corner} {-half:g}z'
    return rect(0, 0, width, height, half, WHITE) + path(shade, fill=INK, opacity=.14)


def frame(x, y, size, rarity):
    """Background and frame of a card; the portrait is drawn above it."""
    inner, colour = size / 1.11, COLOURS[f'rarity{rarity}']
    shape = x + inner * .055, y + inner * .055, inner, inner, inner * .24
    background = vertical_gradient(*(mix(colour, '#2b2458', t) for t in (.8, .62, .2)))
    return rect(*shape, background, **stroke(INK, inner * .11)) + inlay(*shape, colour, inner * .055)


def slot(x, y, size, lit=False):
    """An empty slot of the party."""
    return (rect(x, y, size, size, size * .24, '#1a1538', opacity=.8, **EDGE)
            + inlay(x + 6, y + 6, size - 12, size - 12, size * .19, AMBER if lit else '#5d57a0', 4,
                    stroke_dasharray=None if lit else '12 11'))


def halo(x, y, size, colour, spread):
    """A glow around a card."""
    return ''.join(inlay(x - d, y - d, size + 2 * d, size + 2 * d, size * .24 + d, colour, spread / 3,
                         opacity=.75 - .68 * t) for t in (.05, .3, .55, .8) for d in [spread * t])


def glint(x, y, size):
    """The flash on a new card; transparent enough to show the portrait."""
    inner = size / 1.11
    return ''.join(rect(x + d, y + d, size - 2 * d, size - 2 * d, inner * .27 - d * .6, 'none',
                        **stroke(WHITE, inner * .07, opacity=opacity))
                   for d, opacity in ((inner * .05, .95), (inner * .1, .4), (inner * .15, .2))
                   ) + rect(x + inner * .05, y + inner * .05, inner, inner, inner * .24, WHITE, opacity=.16)


def badge(x, y, radius):
    """The notification badge."""
    return (circle(x, y, radius, '#ff5a4a', **stroke(INK, 5))
            + circle(x + radius * .25, y - radius * .3, radius * .25, WHITE))


def spinner(x, y):
    """The loading indicator: a ring of flames that grow brighter."""
    shape = 'M2-18C13-7 16 2 13 10C10 17 5 19 0 19C-9 19-15 13-13 4C-12-3-7-5-6-11C0-8 3-11 2-18Z'

    def flame(i):
        return placed(path(shape, fill=AMBER), 0, 0, .5 + i * .055, opacity=.2 + i * .11)
    return radial_array(8, x, y, 42, flame)


def rays(radius, count=16):
    """Light rays behind a reward; white, to be tinted, blended additively and rotated."""
    def corner(i):
        angle = i * 2 * math.pi / count
        return f'{radius * math.cos(angle):.0f} {radius * math.sin(angle):.0f}'
    light = radial_gradient((.05, WHITE), (1, WHITE, 0), gradientUnits='userSpaceOnUse', cx=0, cy=0, r=radius)
    beams = ''.join(f'M0 0L{corner(i - .25)}L{corner(i + .25)}Z' for i in range(count))
    return placed(path(beams, fill=light), radius, radius)


def halo_rays(radius):
    """Rays around a bright centre."""
    core = radial_gradient((0, '#fff6d0'), (.3, '#e8c9a8', .55), (1, '#8b62d9', 0))
    return circle(radius, radius, radius * .8, core) + rays(radius)


# ---------------------------------------------------------------- the festival street

def lantern(x, y, paper):
    """A menu button, 208 x 200: a lit paper lantern on a cord."""
    light, middle, dark = PAPERS[paper]
    shape = f'M{x - 58:g} {y - 78:g}c-40 16-46 132-4 156h124c42-24 36-140-4-156z'
    fill = radial_gradient((0, light), (.55, middle), (1, dark), cy=.42, r=.62)
    ribs = [path(f'M{x - 110:g} {y + offset:g}q110 24 220 0') for offset in (-52, -24, 4, 32, 58)]
    return (path(f'M{x:g} {y - 146:g}v60', **EDGE) + path(shape, fill=fill)
            + clipped(path(shape), group(*ribs, fill='none', **stroke(dark, 3.5, opacity=.55)))
            + path(shape, fill='none', **stroke(INK, 7))
            + rect(x - 46, y - 96, 92, 20, 8, '#f4b63f', **EDGE) + rect(x - 50, y + 74, 100, 18, 8, '#f4b63f', **EDGE))


def lantern_glow(paper):
    """The fill of the light around a lantern."""
    colour = PAPERS[paper][1]
    return radial_gradient((.3, colour, .55), (1, colour, 0))


def beam(x, y, width):
    """The upper edge of a bottom sheet, with its tabs and signs below."""
    highlight = path(f'M{x:g} {y + 7:g}h{width:g}', **stroke('#e0aa74', 4, opacity=.6))
    return rect(x, y, width, 28, 0, WOOD, **EDGE) + highlight


def awning(x, y, width, height):
    """The striped cloth over a market stall."""
    count = round(width / 46)
    stripe, half = width / count, width / count / 2
    drop = height - half
    cloth = ''.join(path(f'M{x + i * stripe:g} {y:g}h{stripe:g}v{drop:g}a{half:g} {half:g} 0 0 1 {-stripe:g} 0z',
                         fill=('#ee6a4a', '#fff0cf')[i % 2]) for i in range(count))
    hem = f'a{half:g} {half:g} 0 0 0 {stripe:g} 0' * count
    return (cloth + path(f'M{x:g} {y:g}v{drop:g}{hem}V{y:g}z', fill='none', **EDGE)
            + path(f'M{x + 8:g} {y + 9:g}h{width - 16:g}', **stroke(WHITE, 5, opacity=.35)))


def stall(x, y, width, height, counter=0, fill='#3a3474'):
    """The frame of a shop product: an awning, a background for the goods, and a wooden counter."""
    edge = y + height - counter
    wood = rect(x, edge, width, counter, 26, WOOD, **EDGE) + rect(x, edge - 4, width, 26, 0, '#c08458', **EDGE)
    return (rect(x, y + 14, width, height - 14, 26, fill, **EDGE) + (wood if counter else '')
            + awning(x, y, width, 62 if counter else 54))


def cord(data):
    """Along an SVG path; white, to be tinted."""
    return ''.join(path(data, fill='none', **stroke(colour, width)) for colour, width in ((INK, 13), (WHITE, 6)))


# ---------------------------------------------------------------- towers, dice board, roulette

WINDOWS = [f'M{x} 115v-38q0-24 22-24t22 24v38z' for x in (49, 307)]


def tower_floor(wall, light):
    """400 x 200; the sign is for the number of the floor."""
    bricks = ''.join(path(f'M{x} {y}h44', **stroke(INK, 4, opacity=.2))
                     for x, y in ((39, 65), (313, 79), (51, 129), (303, 141), (39, 167), (319, 33)))
    windows = ''.join(path(window, fill=light, **EDGE) for window in WINDOWS)
    return (rect(17, 15, 366, 182, 6, wall, **EDGE) + bricks + windows
            + rect(3, 3, 394, 24, 9, mix(wall, CREAM, .25), **EDGE) + sign(111, 125, 178)
            + emblem('lamplet', 200, 79, 74, 'flame'))


def tower_monsters(*figures):
    """Monsters in the windows of a tower floor, facing each other."""
    out = ''
    for window, figure, x, y, size in zip(WINDOWS, figures, (71, 329), (114, 122), (.19, -.19)):
        inside = path(window, fill='#2b2458') + placed(figure.drawing(), x, y, size)
        out += clipped(path(window), inside) + path(window, fill='none', **EDGE)
    return out


def cleared_floor():
    """The decoration of a cleared tower floor: lit windows, a string of lamps, a tick."""
    warm = ''.join(path(window, fill='#ffe08a', **EDGE) for window in WINDOWS)
    lamps = ''.join(path(f'M{x} {y}v8', **FINE) + ellipse(x, y + 18, 10, 11.5, colour, **FINE) for x, y, colour in (
        (36, 40, '#ff9c80'), (120, 58, '#ffcf6b'), (160, 62, '#98ecc0'),
        (240, 62, '#ffcf6b'), (280, 58, '#ff9c80'), (364, 40, '#98ecc0')))
    return warm + path('M10 27Q200 96 390 27', fill='none', **FINE) + lamps + emblem('tick', 350, 130, 72, 'lime')


def board_cell(x, y):
    """A space on the dice board."""
    return (rect(x, y + 10, 124, 104, 24, '#332d6b', **EDGE) + rect(x, y, 124, 102, 24, '#7d78c4', **EDGE)
            + rect(x + 10, y + 9, 104, 82, 17, '#5b55a6'))


def deck_cell(x, y, lit):
    """The mark on the ground below a hero."""
    ground = ellipse(x, y, 68, 38, AMBER, opacity=.35) if lit else ellipse(x, y, 68, 38, '#171233', opacity=.5)
    edge = stroke(AMBER, 5) if lit else stroke('#7d78c4', 5, stroke_dasharray='14 12')
    return ground + ellipse(x, y, 68, 38, 'none', **edge)


def wheel(x, y, radius, count=15):
    """The roulette: a sector for each prize, lamps on the rim."""
    angle = math.pi / count
    across, along = radius * math.sin(angle), radius - radius * math.cos(angle)

    def field(i):
        return path(f'M0 {radius}L{-across:g} {along:g}A{radius} {radius} 0 0 1 {across:g} {along:g}z',
                    fill=COLOURS[('coral', 'cream', 'blue')[i % 3]])

    def lamp(i):
        return circle(0, 0, 9, '#fffbe6' if i % 2 else AMBER, **stroke(INK, 4))
    return (circle(x, y, radius + 34, WOOD, **EDGE) + radial_array(count, x, y, radius, field)
            + circle(x, y, radius, 'none', **EDGE) + radial_array(2 * count, x, y, radius + 17, lamp))


def blurred_wheel(x, y, radius):
    """The sectors of the roulette while it spins fast: their mean colour, with rings that the prizes leave."""
    def ring(share, width, colour, opacity):
        return circle(x, y, radius * share, 'none', **stroke(colour, radius * width), opacity=opacity)
    mean = radial_gradient((0.3, '#e7bfae'), (0.75, '#d9a9a6'), (1, '#b98a9c'))
    return (circle(x, y, radius, mean) + ring(0.85, 0.24, '#8a6bc0', 0.35) + ring(0.85, 0.12, '#ffe9b0', 0.45)
            + ring(0.64, 0.015, WHITE, 0.4) + ring(0.72, 0.008, WHITE, 0.3) + ring(0.98, 0.015, WHITE, 0.3))


def wheel_hub(x, y, radius=100, word='glimface', colour='cream'):
    """The middle of the roulette, with a face or another emblem."""
    return (circle(x, y, radius, LIT, **EDGE) + circle(x, y, radius - 16, 'none', **stroke('#b4532c', 5))
            + emblem(word, x, y, radius * 1.25, colour))
