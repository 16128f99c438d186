#!/usr/bin/env python3
"""make.py OUT: draws everything that the game loads. OUT/drawings is for the packer, a file for each sheet: pictures that
share their pages. The painter only writes SVG text; turning that into pixels is the work of tools/atlas."""
import json
import sys
from pathlib import Path

import icons
import kit
from svg import document

LARGE = 512  # a picture wider or higher than this has a page of its own, loaded when a screen asks for it


class Sheets:
    """Sorts drawings into sheets, and writes those that changed."""

    def __init__(self):
        self.sheets = {}

    def add(self, atlas, sheet, name, box, art, slice=(0, 0, 0, 0), origin=None, density=1):
        """box: what of the art is shown; origin: where that begins in the index, if not at its upper left corner."""
        if max(box[2:]) > LARGE and origin is None:
            sheet = name
        drawings = self.sheets.setdefault((atlas, sheet, density), [])
        drawings.append({'name': name, 'box': [*(origin or (0, 0)), *box[2:]], 'slice': slice, 'svg': document(box, art)})

    def write(self, folder):
        folder.mkdir(parents=True, exist_ok=True)
        files = {}
        for (atlas, sheet, density), drawings in self.sheets.items():
            content = {'atlas': atlas, 'sheet': sheet, 'density': density, 'drawings': drawings}
            files[f'{atlas}-{sheet}.json'] = json.dumps(content, ensure_ascii=False)
        for name, text in files.items():
            write_changed(folder / name, text)
        for path in folder.glob('*.json'):
            if path.name not in files:
                path.unlink()


def write_changed(path, text):
    if not path.exists() or path.read_text(encoding='utf-8') != text:
        path.write_text(text, encoding='utf-8')


def add_interface(sheets):
    for name, piece in kit.PIECES.items():
        sheets.add('Lobby', 'kit', name, (0, 0, piece.width, piece.height), piece.art, piece.slice)
    for name, recipe in icons.ICONS.items():
        size = icons.canvas(name)
        atlas, sheet = ('Emoticon', 'faces') if name.startswith('Emo_') else ('Lobby', 'skills' if 'Skill' in name else 'icons')
        art = f'<g transform="scale({size / icons.SIZE:g})">{icons.icon(recipe)}</g>' if size != icons.SIZE else icons.icon(recipe)
        sheets.add(atlas, sheet, name, (-size / 2, -size / 2, size, size), art)


if __name__ == '__main__':
    out = Path(sys.argv[1])
    sheets = Sheets()
    add_interface(sheets)
    sheets.write(out / 'drawings')
