"""The UI kit: all sprites of panels, buttons and other widgets, with their nine-slice edges."""
from typing import NamedTuple

import effects
import grounds
import shapes as draw
from figures import FIGURES
from icons import emblem
from painter import Painter
from shapes import AMBER, BRASS, BUTTONS, EDGE, INK, LIT, PAPERS, WHITE, inlay, stroke
from svg import circle, ellipse, group, path, placed, rect


class Sprite(NamedTuple):
    width: int
    height: int
    art: str
    slice: tuple  # edges that aren't stretched: left, right, top, bottom; 0, 0 doesn't stretch in that direction


def slice_x(left, right=0):
    return left, right or left, 0, 0


def slice_xy(x, y=0):
    return x, x, y or x, y or x


FIXED, SLICE_Y = (0, 0, 0, 0), (0, 0, 12, 12)
SPRITES = {}


def add(name, width, height, slice, art):
    SPRITES[name] = Sprite(width, height, art, slice)


def add_emblem(name, size, word, colour='cream'):
    add(name, size, size, FIXED, emblem(word, size / 2, size / 2, size, colour))


# panels, rows, signs
add('panel', 120, 128, slice_xy(40, 44), draw.panel(3, 3, 114, 114))  # a pop-up
add('inset', 64, 64, slice_xy(24), rect(0, 0, 64, 64, 20, '#1a1538', opacity=.72))  # behind a list in a pop-up
add('strip', 64, 56, slice_x(28), rect(0, 0, 64, 56, 26, '#171233', opacity=.76))  # behind text in battle
add('row', 80, 80, slice_xy(26), draw.list_row(3, 3, 74, 74))
add('row_done', 80, 80, slice_xy(26), draw.list_row(3, 3, 74, 74, done=True))
add('title', 126, 82, slice_x(40), draw.title(3, 3, 120))
add('sign', 70, 52, slice_x(22), draw.sign(3, 3, 64))
add('board', 120, 112, slice_xy(38, 44), draw.board(3, 3, 114, 98))  # a message over everything
add('paper', 120, 128, slice_xy(40, 44), draw.story_paper(3, 3, 114, 114))  # dialogue in a story
add('ribbon_win', 326, 106, slice_x(118), draw.ribbon(163, 3, 320, 'coral'))
add('ribbon_lose', 326, 106, slice_x(118), draw.ribbon(163, 3, 320, 'slate'))
for use, paper in (('enter', 'coral'), ('clear', 'gold'), ('fail', 'slate')):
    add('band_' + use, 64, 176, slice_x(8), draw.banner(paper))  # a stage boss appears, dies, survives
add('bubble', 100, 92, (56, 34, 28, 44), draw.chat_bubble(3, 3, 94, 70))
add('bubble_own', 100, 92, (34, 56, 28, 44), draw.chat_bubble(3, 3, 94, 70, own=True))
add('bubble_news', 64, 60, slice_xy(26), rect(0, 0, 64, 60, 22, '#2a2552'))
add('bubble_line', 100, 64, slice_xy(28), rect(4, 4, 92, 56, 20, '#2a2552', **stroke(WHITE, 5)))
for number, colour in enumerate(('#ff6a5a', '#6fdc7a', '#58b4ff'), 1):
    add(f'CharSkillBg{number}', 200, 96, slice_x(100, 30), draw.skill_plate(3, 3, 194, colour))

# buttons and input
for kind in BUTTONS:
    for name, width, height, slice in (('button_', 94, 76, slice_x(34)), ('small_', 74, 50, slice_x(32)),
                                         ('big_', 94, 130, slice_xy(34, 48))):
        size = width + 6, height + 14
        add(name + kind, *size, slice, draw.button(3, 3, width, height, kind))
        if kind != 'off':
            add(name + kind + '_down', *size, slice, draw.button(3, 3, width, height, kind, pressed=True))
add('tile_button', 98, 98, slice_xy(36), draw.tile(3, 3, 92))
add('tile_button_down', 98, 98, slice_xy(36), draw.tile(3, 3, 92, pressed=True))
for state, fill in (('on', LIT), ('off', '#3d3778'), ('lock', '#2a2552')):
    add('tab_' + state, 100, 78, slice_x(34), draw.tab(3, 3, 94, fill))
for state, on in (('on', True), ('off', False)):
    add('toggle_' + state, 110, 58, FIXED, draw.toggle(3, 3, on))
    add('check_' + state, 56, 56, FIXED, draw.checkbox(3, 3, on))
    add('page_' + state, 28, 28, FIXED, circle(14, 14, 10, AMBER if on else '#5d529f', **stroke(INK, 7)))
add('close', 74, 74, FIXED, draw.close_button(37, 37))
add('arrow', 68, 90, FIXED, draw.arrow(32, 45))
add('entry', 70, 70, slice_xy(24), draw.text_field(3, 3, 64, 64))
add('entry_on', 70, 70, slice_xy(24), draw.text_field(3, 3, 64, 64, focused=True))
add('slider', 64, 26, slice_x(20), draw.gauge_frame(18))
add('knob', 54, 54, FIXED, draw.knob(27, 27))
add('scroll', 14, 48, SLICE_Y, rect(0, 0, 14, 48, 7, '#1a1538', opacity=.7))
add('scroll_thumb', 14, 48, SLICE_Y, rect(0, 0, 14, 48, 7, BRASS))
for height in (34, 24, 18, 11, 8):
    add(f'gauge{height}', 64, height + 8, slice_x(24), draw.gauge_frame(height))
    add(f'fill{height}', 56, height, slice_x(20), draw.gauge_fill(height))  # white, to be tinted
add('joystick', 220, 220, FIXED, draw.joystick_base(110, 110))
add('joystick_knob', 97, 97, FIXED, group(draw.knob(27, 27), transform='scale(1.8)'))
add_emblem('joystick_mark', 48, 'arrowstick')  # shows the direction; points up

# cards and slots
for rarity in range(5):
    add(f'Rarity{rarity}', 160, 160, slice_xy(50), draw.frame(0, 0, 160, rarity))
add('card', 100, 100, slice_xy(36), rect(3, 3, 94, 94, 24, '#2a2450', **EDGE))
add('card_line', 100, 100, slice_xy(36), inlay(8, 8, 84, 84, 18, WHITE, 4))  # white, to be tinted by the rarity
add('pick', 160, 160, slice_xy(50), inlay(8, 8, 144, 144, 36, INK, 15) + inlay(8, 8, 144, 144, 36, '#fff3b0', 8))
add('view_edge', 80, 80, slice_xy(28), inlay(5, 5, 70, 70, 16, INK, 8))  # around a selectable picture
add('view_on', 80, 80, slice_xy(30), inlay(7, 7, 66, 66, 22, INK, 13) + inlay(7, 7, 66, 66, 22, '#ffcf6b', 6))
add('halo', 180, 180, slice_xy(82), draw.halo(22, 22, 136, WHITE, 18))  # white, to be tinted
add('glint', 160, 160, slice_xy(50), draw.glint(0, 0, 160))  # on a new card
add('blank', 64, 64, slice_xy(22), rect(2, 2, 60, 60, 17, WHITE))  # white, to be tinted
add('white', 8, 8, slice_xy(2), rect(0, 0, 8, 8, 0, WHITE))  # a rectangle of any colour
add('cover', 80, 80, slice_xy(30), rect(0, 0, 80, 80, 24, INK, opacity=.68))  # overlay that dims a card, row or button
add('dim', 8, 8, slice_xy(2), rect(0, 0, 8, 8, 0, '#120d2b', opacity=.72))  # overlay behind a pop-up
add('CharItemBg_W', 100, 100, slice_xy(34),
    rect(3, 3, 94, 94, 26, '#cfcaf0', **EDGE) + rect(9, 9, 82, 82, 20, '#8d87cf'))
add('buff_good', 64, 64, FIXED, rect(3, 3, 58, 58, 17, '#2f7f8c', **EDGE) + inlay(8, 8, 48, 48, 12, '#8fe0c0', 4))
add('buff_bad', 64, 64, FIXED, rect(3, 3, 58, 58, 17, '#7c2f58', **EDGE) + inlay(8, 8, 48, 48, 12, '#f08aa0', 4))
add('slot', 106, 106, FIXED, draw.slot(3, 3, 100))
add('slot_on', 106, 106, FIXED, draw.slot(3, 3, 100, lit=True))
add('deck_cell', 150, 90, FIXED, draw.deck_cell(75, 45, lit=False))
add('deck_cell_on', 150, 90, FIXED, draw.deck_cell(75, 45, lit=True))
add('board_cell', 130, 120, FIXED, draw.board_cell(3, 3))
add('pin', 108, 142, FIXED, path('M54 137L30 102H78Z', fill=AMBER, **EDGE) + draw.frame(3, 3, 102, 4))

# markers
add('dot', 38, 38, FIXED, draw.badge(19, 19, 16))  # notification badge
add_emblem('fresh', 64, 'news')  # new in the collection
add_emblem('lock', 64, 'padlock')
add_emblem('tick', 64, 'tick', 'lime')  # claimed, cleared
add_emblem('crown', 100, 'crownlet', 'gold')  # guild master, leader of the party
add_emblem('star_on', 48, 'star', 'gold')  # ascension 1 to 5
add_emblem('star_rose', 48, 'star', 'rose')  # ascension 6 to 10
add_emblem('star_off', 48, 'star', 'slate')
add_emblem('round_win', 72, 'roundwin', 'coral')
add_emblem('round_lose', 72, 'roundlose', 'slate')
add_emblem('round_open', 72, 'roundopen', 'indigo')
add_emblem('out', 72, 'snuffed', 'steel')  # over the portrait of a dead hero
add_emblem('finger', 160, 'finger')
add_emblem('finger_taps', 160, 'taps')  # around the tip of the finger when it taps
for word in '''again ahead balloon battery brushlet bubbles die eye featherlet hush keylet lamplet lamppost letter
               lighthouse lines magnifier nametag paperdolls pause play questlist slowglass sparkboot star
               swords'''.split():
    add_emblem(word, 96, word)  # on buttons and signs
add_emblem('globe', 96, 'globe', 'sky')
add('spinner', 128, 128, FIXED, draw.spinner(64, 64))
add('clock', 128, 128, FIXED, circle(64, 64, 61, '#2b2559', **EDGE) + circle(64, 64, 52, 'none', **stroke(BRASS, 4)))
add('drag_ring', 676, 676, FIXED, ''.join(
    circle(338, 338, radius, 'none', **stroke(AMBER, 4, opacity=opacity, stroke_dasharray='4 22'))
    for radius, opacity in ((333, .3), (262, .2), (200, .14))))

# festival street
for paper in PAPERS:
    add('lantern_' + paper, 208, 200, FIXED, draw.lantern(104, 100, paper))
    if paper != 'slate':
        add('shine_' + paper, 330, 330, FIXED, circle(165, 165, 165, draw.lantern_glow(paper)))
add('rays', 1024, 1024, FIXED, draw.rays(512))
add('rays_hero', 1024, 1024, FIXED, draw.halo_rays(512))  # behind heroes and pets
add('beam', 64, 34, slice_x(8), draw.beam(0, 3, 64))
add('cord', 8, 34, FIXED, path('M4 0v34', **EDGE))  # between a tab and the beam
add('stall', 1008, 432, FIXED, draw.stall(3, 3, 1002, 424, 130))  # a product with up to four goods
add('booth', 1008, 432, FIXED, draw.stall(3, 3, 1002, 424, 142, 'none'))  # transparent, over the picture of an event
add('stall_small', 330, 462, FIXED, draw.stall(3, 3, 324, 454))  # a product with one kind of goods
add('stall_tall', 1008, 582, FIXED, draw.stall(3, 3, 1002, 574, 130))  # a monthly subscription
add('paperbird', 110, 96, FIXED, placed(effects.sprite('paperbird', 'flame'), 53, 62, .54))  # sends a message
add('rope', 1120, 54, FIXED, draw.cord('M7 7Q560 85 1113 7'))  # above the lanterns of a guild war
add('string', 144, 34, FIXED, draw.cord('M7 7Q72 33 137 7'))  # between two lanterns
add('drop', 14, 64, SLICE_Y, draw.cord('M7 7V57'))  # above a lantern
for state, flame in (('on', 'flame'), ('off', 'coal')):  # a chapter of the adventure
    lamp = Painter({'flame': flame}).draw(grounds.PROPS['lamppost'])
    add('lamp_' + state, 84, 166, FIXED, placed(lamp, 20, 160, .46))
add('lamp_light', 260, 130, FIXED, ellipse(130, 65, 130, 65, draw.lantern_glow('gold')))

# towers, roulette
add('BgTower', 400, 200, FIXED, draw.tower_floor('#4d6f96', '#ffe08a'))
add('BgTowerChar', 400, 200, FIXED, draw.tower_floor('#7a4f8e', '#9fe8d0'))
add('TowerFoes', 400, 200, FIXED, draw.tower_monsters(FIGURES['stub'], FIGURES['nibble']))  # on an uncleared floor
add('TowerClear', 400, 200, FIXED, draw.cleared_floor())  # on a cleared floor
add('wheel', 640, 640, FIXED, draw.wheel(320, 320, 280))
add('wheel_blur', 400, 400, FIXED, draw.blurred_wheel(200, 200, 199))
add('wheel_hub', 212, 212, FIXED, draw.wheel_hub(106, 106))
add('renew', 212, 212, FIXED, draw.wheel_hub(106, 106, word='again', colour='brown'))
add_emblem('wheel_pointer', 120, 'pointer')
