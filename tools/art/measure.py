#!/usr/bin/env python3
"""measure.py ASSETS: writes models/sizes.json, the body sizes and clip lengths for battles that run without graphics.

Sizes are bounding boxes of the packed sprites, in units of the world."""
import json
import sys
from pathlib import Path

BODY = 'outfit-torso', 'legs-N', 'legs-F', 'head', 'body-body', 'body-N', 'body-F'  # layers that can be hit
HEADGEAR = 'hair-front', 'mark', 'hat', 'top'  # they count for the height, which places the health bar


def read(path):
    return json.loads(path.read_text(encoding='utf-8'))


def body_size(model, sprites, rig):
    left, top, *_ = rig['canvas']
    xs, heights = [], []
    for part in model['parts']:
        layer = part['picture'].partition('/')[2]
        x, y, width, _ = sprites[part['picture']]['drawn']
        if layer in BODY:
            xs += [left + x, left + x + width]
        if layer in BODY + HEADGEAR:
            heights.append(-top - y)
    unit = rig['unit'] * model['size']
    return [round((max(xs) - min(xs)) * unit, 2), round(max(heights) * unit, 2)]


def main(assets):
    rig, models = read(assets / 'models' / 'rig.json'), read(assets / 'models' / 'models.json')
    names = {model['atlas'] for model in models.values()}
    atlases = {name: read(assets / 'atlas' / 'full' / f'{name}.json')['sprites'] for name in names}
    sizes = {name: {'body': body_size(model, atlases[model['atlas']], rig),
                    'clips': {action: rig['clips'][clip]['seconds'] for action, clip in model['clips'].items()}}
             for name, model in models.items()}
    (assets / 'models' / 'sizes.json').write_text(json.dumps(sizes, separators=(',', ':')), encoding='utf-8')


if __name__ == '__main__':
    main(Path(sys.argv[1]))
