#!/usr/bin/env python3
"""make.py WORK ASSETS: paints everything that the game loads.

WORK/drawings is for the packer (tools/atlas): a file for each sheet, that is for pictures which share their pages. What
needs no pixels goes straight to ASSETS.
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

LARGE = 512  # a picture wider or higher than this has a page of its own, loaded when a screen asks for it

# Pixels for a unit of a drawing. A hero is 190 high in battle, a boss up to twice as large; screens show them close.
BATTLE, BOSS, CLOSE = .6, 1, 1.5
GROUND, TOWN, SHARP, SOFT = .64, .7, .75, .3
TOGETHER = 12  # so many figures share a page, in the order in which one meets them


def write(path, content):
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_text(json.dumps(content, ensure_ascii=False, separators=(',', ':')), encoding='utf-8')


class Sheets:
    """Sorts drawings by the pages that they share."""

    def __init__(self):
        self.files = {}

    def add(self, atlas, sheet, name, box, art, slice=(0, 0, 0, 0), density=1):
        """box: what of the drawing is shown: left, top, width, height."""
        empty = {'atlas': atlas, 'sheet': sheet, 'density': density, 'drawings': []}
        drawings = self.files.setdefault(f'{atlas}-{sheet}', empty)['drawings']
        drawings.append({'name': name, 'size': box[2:], 'slice': slice, 'svg': document(box, art)})

    def write(self, folder):
        for path in folder.glob('*.json'):
            path.unlink()
        for name, content in self.files.items():
            write(folder / f'{name}.json', content)


def add_picture(sheets, atlas, sheet, name, box, art, slice=(0, 0, 0, 0)):
    sheets.add(atlas, name if max(box[2:]) > LARGE else sheet, name, box, art, slice)


def add_interface(sheets):
    for name, piece in kit.PIECES.items():
        add_picture(sheets, 'Lobby', 'kit', name, (0, 0, piece.width, piece.height), piece.art, piece.slice)
    for name, recipe in icons.ICONS.items():
        size = icons.canvas(name)
        atlas, sheet = 'Lobby', 'skills' if name.startswith('SkillIcon_') else 'icons'
        if name.startswith('Emo_'):
            atlas, sheet = 'Emoticon', 'faces'
        art = placed(icons.icon(recipe), 0, 0, size / icons.SIZE)
        add_picture(sheets, atlas, sheet, name, (-size / 2, -size / 2, size, size), art)
    for name, size, art in portraits.portraits():
        add_picture(sheets, 'Lobby', 'portraits', name, (0, 0, size, size), art)
    for name, (width, height, *_) in pictures.RECIPES.items():
        sheet = 'window' if name == 'GameIcon' else 'pictures'  # it is asked for before any other
        add_picture(sheets, 'Lobby', sheet, name, (0, 0, width, height), pictures.drawing(name))


def add_figures(sheets):
    """name -> model of every figure."""
    described, met = {}, {}
    for figure in FIGURES.values():
        model, parts = models.model(figure)
        described[figure.model] = model
        atlas = model['atlas']
        density = BOSS if figure.role == 'BOSS' else BATTLE
        number = met[atlas] = met.get(atlas, -1) + 1
        for name, art in parts.items():
            sheets.add(atlas, str(number // TOGETHER), name, models.BOX, art, density=density)
            if 'close' in model:
                sheets.add(model['close'], 'close', name, models.BOX, art, density=CLOSE)
    return described


def add_grounds(sheets):
    """name -> where everything stands on a ground, in units of the world: x to the right, z away from the viewer."""
    described = {}
    for number, name in enumerate(grounds.RECIPES, 1):
        ground, atlas = grounds.ground(name), f'Map_{number:02}'
        sheets.add(atlas, 'ground', 'ground', grounds.BOX, ground.art, density=GROUND)
        for prop in sorted({prop for *_, prop in ground.props}):
            sheets.add(atlas, 'props', prop, grounds.PROP_BOX, ground.prop(prop))
        described[atlas] = ground.described()
        if stretches := road.stretches(ground):
            for town in ground.towns:  # a page for each: only one is seen at a time
                sheets.add(atlas, town, town, *road.town(town), density=TOWN)
            for stretch in stretches:
                for name, art in stretch.pictures.items():
                    sheets.add(atlas, 'props', name, grounds.PROP_BOX, art)
            described[atlas]['towns'] = ground.towns
            described[atlas]['stretches'] = [stretch.described() for stretch in stretches]
    return described


def add_effects(sheets):
    described = {name: effects.described(effect) for name, effect in effects.EFFECTS.items()}
    used = {layer['picture'] for effect in described.values() for layer in effect['layers']}
    soft, sharp = ('soft', SOFT), ('sharp', SHARP)
    for name in sorted(used | set(effects.ON_SCREENS)):
        word, _, light = name.partition('.')
        sheet, density = soft if word == 'glow' else sharp
        sheets.add('Effects', sheet, name, effects.BOX, effects.picture(word, light), density=density)
    sheets.add('Effects', 'sharp', 'Shadow', *grounds.SHADOW, density=SHARP)
    return described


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
