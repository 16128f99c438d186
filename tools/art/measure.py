#!/usr/bin/env python3
"""measure.py ASSETS: writes models/sizes.json, what a battle must know of the figures when it runs without pictures.

Sizes are measured on the packed pictures, in units of the world."""
import json
import sys
from pathlib import Path

SOLID = 'outfit-torso', 'legs-N', 'legs-F', 'head', 'body-body', 'body-N', 'body-F'  # what a blow meets
ABOVE = 'hair-front', 'mark', 'hat', 'top'  # what else a health bar must clear


def read(path):
    return json.loads(path.read_text(encoding='utf-8'))


def size(model, sprites, rig):
    left, top, *_ = rig['canvas']
    across, up = [], []
    for part in model['parts']:
        layer = part['picture'].partition('/')[2]
        x, y, width, _ = sprites[part['picture']]['drawn']
        if layer in SOLID:
            across += [left + x, left + x + width]
        if layer in SOLID + ABOVE:
            up.append(-top - y)
    unit = rig['unit'] * model['size']
    return [round((max(across) - min(across)) * unit, 2), round(max(up) * unit, 2)]


def main(assets):
    rig, models = read(assets / 'models' / 'rig.json'), read(assets / 'models' / 'models.json')
    names = {model['atlas'] for model in models.values()}
    atlases = {name: read(assets / 'atlas' / 'full' / f'{name}.json')['sprites'] for name in names}
    sizes = {name: {'body': size(model, atlases[model['atlas']], rig),
                    'clips': {word: rig['clips'][clip]['seconds'] for word, clip in model['clips'].items()}}
             for name, model in models.items()}
    (assets / 'models' / 'sizes.json').write_text(json.dumps(sizes, separators=(',', ':')), encoding='utf-8')


if __name__ == '__main__':
    main(Path(sys.argv[1]))
