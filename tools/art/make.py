#!/usr/bin/env python3
"""make.py WORK ASSETS: paints everything that the game loads.

WORK/drawings is for the packer (tools/atlas): a file for each sheet, that is for pictures which share their pages. What
needs no pixels goes straight to ASSETS.
"""
import json
import sys
from pathlib import Path

import icons
import kit
import models
from figures import FIGURES
from svg import document

LARGE = 512  # a picture wider or higher than this has a page of its own, loaded when a screen asks for it

# Pixels for a unit of a figure: in battle, where a hero is 190 high and a boss up to twice as large, and on a screen.
BATTLE, BOSS, CLOSE = .6, 1, 1.5
TOGETHER = 12  # so many figures share a page, in the order in which one meets them


def write_changed(path, content):
    text = json.dumps(content, ensure_ascii=False, separators=(',', ':'))
    if not path.exists() or path.read_text(encoding='utf-8') != text:
        path.parent.mkdir(parents=True, exist_ok=True)
        path.write_text(text, encoding='utf-8')


def write_folder(folder, files):
    """files: name -> content. Others go."""
    for name, content in files.items():
        write_changed(folder / f'{name}.json', content)
    for path in folder.glob('*.json'):
        if path.stem not in files:
            path.unlink()


class Sheets:
    """Sorts drawings by the pages that they share."""

    def __init__(self):
        self.files = {}

    def add(self, atlas, sheet, name, box, art, slice=(0, 0, 0, 0), density=1):
        """box: what of the drawing is shown: left, top, width, height."""
        file = self.files.setdefault(f'{atlas}-{sheet}', {'atlas': atlas, 'sheet': sheet, 'density': density, 'drawings': []})
        file['drawings'].append({'name': name, 'size': box[2:], 'slice': slice, 'svg': document(box, art)})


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
        art = f'<g transform="scale({size / icons.SIZE:g})">{icons.icon(recipe)}</g>'
        add_picture(sheets, atlas, sheet, name, (-size / 2, -size / 2, size, size), art)


def add_figures(sheets):
    """name -> model of everybody."""
    described, met = {}, {}
    for figure in FIGURES.values():
        model, pictures = models.model(figure)
        described[figure.model] = model
        atlas = model['atlas']
        density = BOSS if figure.role == 'BOSS' else BATTLE
        number = met[atlas] = met.get(atlas, -1) + 1
        for name, art in pictures.items():
            sheets.add(atlas, str(number // TOGETHER), name, models.BOX, art, density=density)
            if 'close' in model:
                sheets.add(model['close'], 'close', name, models.BOX, art, density=CLOSE)
    return described


def main(work, assets):
    sheets = Sheets()
    add_interface(sheets)
    described = add_figures(sheets)
    write_folder(work / 'drawings', sheets.files)
    write_folder(assets / 'models', {'rig': models.rig(), 'models': described})


if __name__ == '__main__':
    main(Path(sys.argv[1]), Path(sys.argv[2]))
