"""Exports figures as skeletal models: sprites attached to bones, and the animation clips that move them."""
from clips import CLIPS
from figures import BONES, HELD, SWAYS

BOX = -360, -640, 720, 720  # bounds of every figure, feet at 0, 0
UNIT = .47 / 91  # scale of the drawings in the world: a hero is two units tall

PET_SIZE = .64  # relative to a hero

ATLASES = {'MONSTER': 'Monsters', 'BOSS': 'Bosses', 'PET': 'Pets'}


def rig():
    """The skeleton and clips that all models share. A bone that hangs doesn't rotate with its parent."""
    bones = {name: {'parent': parent, 'pivot': [x, y], 'hangs': name in HELD} for name, (parent, x, y) in BONES.items()}
    for name, (lag, limit, *wind) in SWAYS.items():
        bones[name]['sways'] = {'lag': lag, 'most': limit, 'wind': wind}
    return {'unit': round(UNIT, 6), 'canvas': BOX, 'bones': bones, 'clips': CLIPS}


def layers(figure, face=''):
    """name -> (bone, drawing), back to front. Neighbours on the same bone are merged into one sprite, except the face,
    which clips replace, and the aura, which is drawn below all units."""
    merged = {}
    last = None
    for slot, bone, art in figure.pieces(face):
        kind = slot if slot in ('aura', 'face', 'gaze') else bone
        if kind == last:
            name = next(reversed(merged))
            merged[name] = bone, merged[name][1] + art
        else:
            merged[f'{slot}-{bone}' if slot in merged else slot] = bone, art
        last = kind
    return merged


def atlas(figure):
    if figure.is_hero:
        return 'Costumes' if '_' in figure.name else 'Heroes'
    return ATLASES[figure.role]


def model(figure):
    """(description, sprites): sprites are named '{model}/{layer}' or '{model}/{layer}/{face}'."""
    kind = 'hero.' if figure.is_hero else 'beast.'
    names = sorted({clip.split('.')[1] for clip in CLIPS if clip.startswith(kind)})
    clips = {name: figure.clip(name) for name in names}
    faces = sorted({face for clip in clips.values() for face in CLIPS[clip]['faces']})
    parts, sprites = [], {}
    for name, (bone, art) in layers(figure).items():
        sprite = f'{figure.model}/{name}'
        part = {'bone': bone, 'picture': sprite}
        sprites[sprite] = art
        if name == 'aura':
            part['below'] = True
        if name in ('face', 'gaze'):
            part['faces'] = {}
            for face in faces:
                changed = layers(figure, face)[name][1]
                if changed != art:
                    part['faces'][face] = f'{sprite}/{face}'
                    sprites[f'{sprite}/{face}'] = changed
        parts.append(part)
    size = round(figure.size * (PET_SIZE if figure.role == 'PET' else 1), 3)
    description = {'atlas': atlas(figure), 'size': size, 'parts': parts, 'clips': clips}
    if 'body' in figure.parts and 'data-shadow' in figure.parts['body'][0]['body'].attrib:
        description['shadow'] = float(figure.parts['body'][0]['body'].get('data-shadow'))
    if figure.is_hero or figure.role == 'PET':
        description['close'] = figure.model  # atlas with larger sprites, for screens that show the model enlarged
    return description, sprites
