"""The pieces of the user interface, as the atlas holds them."""
from typing import NamedTuple

import effects
import grounds
import shapes as draw
from figures import FIGURES
from icons import mark
from painter import Painter
from shapes import AMBER, BRASS, BUTTONS, EDGE, INK, LIT, PAPERS, WHITE, inlay, line
from svg import box, disc, group, oval, path, placed


class Piece(NamedTuple):
    width: int
    height: int
    art: str
    slice: tuple  # left, right, top, bottom: what keeps its size when the piece is stretched; 0, 0 is not stretched


def wide(left, right=0):
    """Stretches sideways only."""
    return left, right or left, 0, 0


def both(side, end=0):
    return side, side, end or side, end or side


FIXED, HIGH = (0, 0, 0, 0), (0, 0, 12, 12)
PIECES = {}


def piece(name, width, height, stretch, art):
    PIECES[name] = Piece(width, height, art, stretch)


def drawn(name, size, word, colour='cream'):
    """A piece that is a mark of the icons."""
    piece(name, size, size, FIXED, mark(word, size / 2, size / 2, size, colour))


# panels, rows, signs
piece('panel', 120, 128, both(40, 44), draw.panel(3, 3, 114, 114))  # a pop-up
piece('inset', 64, 64, both(24), box(0, 0, 64, 64, 20, '#1a1538', opacity=.72))  # a list or description in it
piece('strip', 64, 56, wide(28), box(0, 0, 64, 56, 26, '#171233', opacity=.76))  # words on the battle
piece('row', 80, 80, both(26), draw.row(3, 3, 74, 74))
piece('row_done', 80, 80, both(26), draw.row(3, 3, 74, 74, done=True))
piece('title', 126, 82, wide(40), draw.title(3, 3, 120))
piece('sign', 70, 52, wide(22), draw.sign(3, 3, 64))
piece('board', 120, 112, both(38, 44), draw.board(3, 3, 114, 98))  # a message over everything
piece('paper', 120, 128, both(40, 44), draw.story_paper(3, 3, 114, 114))  # speech in a story
piece('ribbon_win', 326, 106, wide(118), draw.ribbon(163, 3, 320, 'coral'))
piece('ribbon_lose', 326, 106, wide(118), draw.ribbon(163, 3, 320, 'slate'))
for use, paper in (('enter', 'coral'), ('clear', 'gold'), ('fail', 'slate')):
    piece('band_' + use, 64, 176, wide(8), draw.banner(paper))  # when a stage boss comes, falls, stays
piece('bubble', 100, 92, (56, 34, 28, 44), draw.bubble(3, 3, 94, 70))
piece('bubble_own', 100, 92, (34, 56, 28, 44), draw.bubble(3, 3, 94, 70, own=True))
piece('bubble_news', 64, 60, both(26), box(0, 0, 64, 60, 22, '#2a2552'))
piece('bubble_line', 100, 64, both(28), box(4, 4, 92, 56, 20, '#2a2552', **line(WHITE, 5)))
for number, colour in enumerate(('#ff6a5a', '#6fdc7a', '#58b4ff'), 1):
    piece(f'CharSkillBg{number}', 200, 96, wide(100, 30), draw.plate(3, 3, 194, colour))

# what one presses, moves and fills
for kind in BUTTONS:
    for name, width, height, stretch in (('button_', 94, 76, wide(34)), ('small_', 74, 50, wide(32)),
                                         ('big_', 94, 130, both(34, 48))):
        size = width + 6, height + 14
        piece(name + kind, *size, stretch, draw.button(3, 3, width, height, kind))
        if kind != 'off':
            piece(name + kind + '_down', *size, stretch, draw.button(3, 3, width, height, kind, pressed=True))
piece('tile_button', 98, 98, both(36), draw.tile(3, 3, 92))
piece('tile_button_down', 98, 98, both(36), draw.tile(3, 3, 92, pressed=True))
for state, fill in (('on', LIT), ('off', '#3d3778'), ('lock', '#2a2552')):
    piece('tab_' + state, 100, 78, wide(34), draw.tab(3, 3, 94, fill))
for state, on in (('on', True), ('off', False)):
    piece('toggle_' + state, 110, 58, FIXED, draw.toggle(3, 3, on))
    piece('check_' + state, 56, 56, FIXED, draw.checkbox(3, 3, on))
    piece('page_' + state, 28, 28, FIXED, disc(14, 14, 10, AMBER if on else '#5d529f', **line(INK, 7)))
piece('close', 74, 74, FIXED, draw.cross(37, 37))
piece('arrow', 68, 90, FIXED, draw.arrow(32, 45))
piece('entry', 70, 70, both(24), draw.entry(3, 3, 64, 64))
piece('entry_on', 70, 70, both(24), draw.entry(3, 3, 64, 64, writing=True))
piece('slider', 64, 26, wide(20), draw.trough(18))
piece('knob', 54, 54, FIXED, draw.knob(27, 27))
piece('scroll', 14, 48, HIGH, box(0, 0, 14, 48, 7, '#1a1538', opacity=.7))
piece('scroll_thumb', 14, 48, HIGH, box(0, 0, 14, 48, 7, BRASS))
for height in (34, 24, 18, 11, 8):
    piece(f'gauge{height}', 64, height + 8, wide(24), draw.trough(height))
    piece(f'fill{height}', 56, height, wide(20), draw.filling(height))  # white, to be coloured
piece('joystick', 220, 220, FIXED, draw.stick(110, 110))
piece('joystick_knob', 97, 97, FIXED, group(draw.knob(27, 27), transform='scale(1.8)'))
drawn('joystick_mark', 48, 'arrowstick')  # the direction, points up

# cards and places for them
for rarity in range(5):
    piece(f'Rarity{rarity}', 160, 160, both(50), draw.frame(0, 0, 160, rarity))
piece('card', 100, 100, both(36), box(3, 3, 94, 94, 24, '#2a2450', **EDGE))
piece('card_line', 100, 100, both(36), inlay(8, 8, 84, 84, 18, WHITE, 4))  # white, to be coloured by the rarity
piece('pick', 160, 160, both(50), inlay(8, 8, 144, 144, 36, INK, 15) + inlay(8, 8, 144, 144, 36, '#fff3b0', 8))
piece('view_edge', 80, 80, both(28), inlay(5, 5, 70, 70, 16, INK, 8))  # around a picture to choose
piece('view_on', 80, 80, both(30), inlay(7, 7, 66, 66, 22, INK, 13) + inlay(7, 7, 66, 66, 22, '#ffcf6b', 6))
piece('halo', 180, 180, both(82), draw.halo(22, 22, 136, WHITE, 18))  # white, to be coloured
piece('glint', 160, 160, both(50), draw.glint(0, 0, 160))  # on a card that has just come
piece('blank', 64, 64, both(22), box(2, 2, 60, 60, 17, WHITE))  # white, to be coloured
piece('white', 8, 8, both(2), box(0, 0, 8, 8, 0, WHITE))  # a plain box of any colour
piece('cover', 80, 80, both(30), box(0, 0, 80, 80, 24, INK, opacity=.68))  # dims a card, row or button
piece('dim', 8, 8, both(2), box(0, 0, 8, 8, 0, '#120d2b', opacity=.72))  # dims the screen behind a pop-up
piece('CharItemBg_W', 100, 100, both(34), box(3, 3, 94, 94, 26, '#cfcaf0', **EDGE) + box(9, 9, 82, 82, 20, '#8d87cf'))
piece('buff_good', 64, 64, FIXED, box(3, 3, 58, 58, 17, '#2f7f8c', **EDGE) + inlay(8, 8, 48, 48, 12, '#8fe0c0', 4))
piece('buff_bad', 64, 64, FIXED, box(3, 3, 58, 58, 17, '#7c2f58', **EDGE) + inlay(8, 8, 48, 48, 12, '#f08aa0', 4))
piece('slot', 106, 106, FIXED, draw.slot(3, 3, 100))
piece('slot_on', 106, 106, FIXED, draw.slot(3, 3, 100, lit=True))
piece('deck_cell', 150, 90, FIXED, draw.footing(75, 45, lit=False))
piece('deck_cell_on', 150, 90, FIXED, draw.footing(75, 45, lit=True))
piece('board_cell', 130, 120, FIXED, draw.cell(3, 3))
piece('pin', 108, 142, FIXED, path('M54 137L30 102H78Z', fill=AMBER, **EDGE) + draw.frame(3, 3, 102, 4))

# marks
piece('dot', 38, 38, FIXED, draw.dot(19, 19, 16))  # news
drawn('fresh', 64, 'news')  # new in the collection
drawn('lock', 64, 'padlock')
drawn('tick', 64, 'tick', 'lime')  # received, cleared
drawn('crown', 100, 'crownlet', 'gold')  # guild master, leader of the party
drawn('star_on', 48, 'star', 'gold')  # ascension 1 to 5
drawn('star_rose', 48, 'star', 'rose')  # ascension 6 to 10
drawn('star_off', 48, 'star', 'slate')
drawn('round_win', 72, 'roundwin', 'coral')
drawn('round_lose', 72, 'roundlose', 'slate')
drawn('round_open', 72, 'roundopen', 'indigo')
drawn('out', 72, 'snuffed', 'steel')  # over the picture of a fallen hero
drawn('finger', 160, 'finger')
drawn('finger_taps', 160, 'taps')  # around the tip of the finger, where it taps
for word in '''again ahead balloon battery brushlet bubbles die eye featherlet hush keylet lamplet lamppost letter
               lighthouse lines magnifier nametag paperdolls pause play questlist slowglass sparkboot star
               swords'''.split():
    drawn(word, 96, word)  # on buttons and signs
drawn('globe', 96, 'globe', 'sky')
piece('spinner', 128, 128, FIXED, draw.spinner(64, 64))
piece('clock', 128, 128, FIXED, disc(64, 64, 61, '#2b2559', **EDGE) + disc(64, 64, 52, 'none', **line(BRASS, 4)))
piece('drag_ring', 676, 676, FIXED, ''.join(
    disc(338, 338, radius, 'none', **line(AMBER, 4, opacity=seen, stroke_dasharray='4 22'))
    for radius, seen in ((333, .3), (262, .2), (200, .14))))

# the street
for paper in PAPERS:
    piece('lantern_' + paper, 208, 200, FIXED, draw.lantern(104, 100, paper))
    if paper != 'slate':
        piece('shine_' + paper, 330, 330, FIXED, disc(165, 165, 165, draw.shine(paper)))
piece('rays', 1024, 1024, FIXED, draw.rays(512))
piece('rays_hero', 1024, 1024, FIXED, draw.halo_rays(512))  # behind heroes and pets
piece('beam', 64, 34, wide(8), draw.beam(0, 3, 64))
piece('cord', 8, 34, FIXED, path('M4 0v34', **EDGE))  # holds a tab to the beam
piece('stall', 1008, 432, FIXED, draw.stall(3, 3, 1002, 424, 130))  # a product with up to four goods
piece('booth', 1008, 432, FIXED, draw.stall(3, 3, 1002, 424, 142, 'none'))  # the same over the picture of an event
piece('stall_small', 330, 462, FIXED, draw.stall(3, 3, 324, 454))  # a product with one kind of goods
piece('stall_tall', 1008, 582, FIXED, draw.stall(3, 3, 1002, 574, 130))  # a product that pays out for a month
piece('paperbird', 110, 96, FIXED, placed(effects.picture('paperbird', 'flame'), 53, 62, .54))  # sends a message
piece('rope', 1120, 54, FIXED, draw.string('M7 7Q560 85 1113 7'))  # carries the lanterns of a guild war
piece('string', 144, 34, FIXED, draw.string('M7 7Q72 33 137 7'))  # between two lanterns
piece('drop', 14, 64, HIGH, draw.string('M7 7V57'))  # holds a lantern
for state, flame in (('on', 'flame'), ('off', 'coal')):  # a chapter of the adventure
    lamp = Painter({'flame': flame}).draw(grounds.PROPS['lamppost'])
    piece('lamp_' + state, 84, 166, FIXED, placed(lamp, 20, 160, .46))
piece('lamp_light', 260, 130, FIXED, oval(130, 65, 130, 65, draw.shine('gold')))

# towers, chance
piece('BgTower', 400, 200, FIXED, draw.storey('#4d6f96', '#ffe08a'))
piece('BgTowerChar', 400, 200, FIXED, draw.storey('#7a4f8e', '#9fe8d0'))
piece('TowerFoes', 400, 200, FIXED, draw.lodgers(FIGURES['stub'], FIGURES['nibble']))  # over a floor that is not
piece('TowerClear', 400, 200, FIXED, draw.festoon())  # over a floor that is cleared
piece('wheel', 640, 640, FIXED, draw.wheel(320, 320, 280))
piece('wheel_hub', 212, 212, FIXED, draw.hub(106, 106))
piece('renew', 212, 212, FIXED, draw.hub(106, 106, word='again', colour='brown'))
drawn('wheel_pointer', 120, 'pointer')
