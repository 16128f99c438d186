#!/usr/bin/env python3
"""make.py WORK ASSETS: draws all graphics of the game from the recipes in assets/art.

WORK/drawings gets the sprite sheets as JSON with SVG drawings, which tools/atlas renders and packs; ASSETS gets the
descriptions that the game loads: rig, models, battle maps and effects.
"""
import json
import sys
from pathlib import Path

import effects
import grounds
import icons
import kit
import models
import pictures
import portraits
import road
from figures import FIGURES
from svg import document, placed

MAX_SHARED_SIZE = 512  # a wider or higher sprite has its own atlas page, loaded when a screen asks for it

# Densities: pixels for a unit of a drawing. A hero is 190 high in battle, a boss up to twice as large.
BATTLE, BOSS, CLOSE = .6, 1, 1.5
GROUND, TOWN, SHARP, SOFT = .64, .7, .75, .3
FIGURES_PER_SHEET = 12  # in the order of their recipes, which is about that in which players meet them


def write(path, content):
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_text(json.dumps(content, ensure_ascii=False, separators=(',', ':')), encoding='utf-8')


class Sheets:
    """The sprite sheets: sprites of one sheet share atlas pages."""

    def __init__(self):
        self.files = {}

    def add(self, atlas, sheet, name, view_box, art, slice=(0, 0, 0, 0), density=1):
        """view_box: left, top, width, height. slice: nine-slice edges left, right, top, bottom."""
        empty = {'atlas': atlas, 'sheet': sheet, 'density': density, 'drawings': []}
        drawings = self.files.setdefault(f'{atlas}-{sheet}', empty)['drawings']
        drawings.append({'name': name, 'size': view_box[2:], 'slice': slice, 'svg': document(view_box, art)})

    def write(self, folder):
        for path in folder.glob('*.json'):
            path.unlink()
        for name, content in self.files.items():
            write(folder / f'{name}.json', content)


def add_interface(sheets):
    def add(atlas, sheet, name, view_box, art, slice=(0, 0, 0, 0)):
        sheets.add(atlas, name if max(view_box[2:]) > MAX_SHARED_SIZE else sheet, name, view_box, art, slice)

    for name, sprite in kit.SPRITES.items():
        add('Lobby', 'kit', name, (0, 0, sprite.width, sprite.height), sprite.art, sprite.slice)
    for name, recipe in icons.ICONS.items():
        size = icons.canvas_size(name)
        atlas, sheet = 'Lobby', 'skills' if name.startswith('SkillIcon_') else 'icons'
        if name.startswith('Emo_'):
            atlas, sheet = 'Emoticon', 'faces'
        art = placed(icons.icon(recipe), 0, 0, size / icons.SIZE)
        add(atlas, sheet, name, (-size / 2, -size / 2, size, size), art)
    for name, size, art in portraits.portraits():
        add('Lobby', 'portraits', name, (0, 0, size, size), art)
    for name, (width, height, *_) in pictures.RECIPES.items():
        sheet = 'window' if name == 'GameIcon' else 'pictures'  # the window's icon is needed before all others
        add('Lobby', sheet, name, (0, 0, width, height), pictures.drawing(name))


def add_figures(sheets):
    """Returns name -> model."""
    descriptions, counts = {}, {}
    for figure in FIGURES.values():
        model, sprites = models.model(figure)
        descriptions[figure.model] = model
        atlas = model['atlas']
        density = BOSS if figure.role == 'BOSS' else BATTLE
        number = counts[atlas] = counts.get(atlas, -1) + 1
        for name, art in sprites.items():
            sheets.add(atlas, str(number // FIGURES_PER_SHEET), name, models.BOX, art, density=density)
            if 'close' in model:
                sheets.add(model['close'], 'close', name, models.BOX, art, density=CLOSE)
    return descriptions


def add_grounds(sheets):
    """Returns name -> battle map, in units of the world: x to the right, z away from the viewer."""
    descriptions = {}
    for number, name in enumerate(grounds.RECIPES, 1):
        ground, atlas = grounds.ground(name), f'Map_{number:02}'
        sheets.add(atlas, 'ground', 'ground', grounds.BOX, ground.art, density=GROUND)
        for prop in sorted({prop for *_, prop in ground.props}):
            sheets.add(atlas, 'props', prop, grounds.PROP_BOX, ground.draw_prop(prop))
        descriptions[atlas] = ground.describe()
        if stretches := road.stretches(ground):
            for town in ground.towns:  # a sheet for each, because only one is visible at a time
                sheets.add(atlas, town, town, *road.town(town), density=TOWN)
            for stretch in stretches:
                for prop, art in stretch.sprites.items():
                    sheets.add(atlas, 'props', prop, grounds.PROP_BOX, art)
            descriptions[atlas]['towns'] = ground.towns
            descriptions[atlas]['stretches'] = [stretch.describe() for stretch in stretches]
    return descriptions


def add_effects(sheets):
    """Returns name -> particle effect."""
    descriptions = {name: effects.describe(effect) for name, effect in effects.EFFECTS.items()}
    used = {layer['picture'] for effect in descriptions.values() for layer in effect['layers']}
    soft, sharp = ('soft', SOFT), ('sharp', SHARP)
    for name in sorted(used | set(effects.ON_SCREENS)):
        word, _, light = name.partition('.')
        sheet, density = soft if word == 'glow' else sharp
        sheets.add('Effects', sheet, name, effects.BOX, effects.sprite(word, light), density=density)
    sheets.add('Effects', 'sharp', 'Shadow', *grounds.SHADOW, density=SHARP)
    return descriptions


def main(work, assets):
    sheets = Sheets()
    add_interface(sheets)
    write(assets / 'models' / 'rig.json', models.rig())
    write(assets / 'models' / 'models.json', add_figures(sheets))
    write(assets / 'grounds' / 'grounds.json', add_grounds(sheets))
    write(assets / 'effects' / 'effects.json', add_effects(sheets))
    sheets.write(work / 'drawings')


if __name__ == '__main__':
    main(Path(sys.argv[1]), Path(sys.argv[2]))
