"""Figures as the game plays them: pieces on bones, and the clips that move them."""
from clips import CLIPS
from figures import BONES, HELD, SWAYS

BOX = -360, -640, 720, 720  # every figure fits in, feet at 0, 0
UNIT = .47 / 91  # of the battle ground, for one unit of a drawing: a hero is two units tall

PET_SIZE = .64  # beside a hero

ATLASES = {'MONSTER': 'Monsters', 'BOSS': 'Bosses', 'PET': 'Pets'}


def rig():
    """What all models share. Bones that hang keep their angle while the parent turns, as lanterns do in a hand."""
    bones = {name: {'parent': parent, 'pivot': [x, y], 'hangs': name in HELD} for name, (parent, x, y) in BONES.items()}
    for name, (lag, most, *wind) in SWAYS.items():
        bones[name]['sways'] = {'lag': lag, 'most': most, 'wind': wind}
    return {'unit': round(UNIT, 6), 'canvas': BOX, 'bones': bones, 'clips': CLIPS}


def layers(figure, face=''):
    """name -> (bone, drawing), back to front. Neighbours on the same bone are one picture; the face stays apart because
    clips change it, the aura because it lies below all units."""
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
    """(description, pictures): the description names pictures by '{model}/{layer}', or '{model}/{layer}/{face}'."""
    kind = 'hero.' if figure.is_hero else 'beast.'
    names = sorted({clip.split('.')[1] for clip in CLIPS if clip.startswith(kind)})
    clips = {name: figure.clip(name) for name in names}
    faces = sorted({face for clip in clips.values() for face in CLIPS[clip]['faces']})
    parts, pictures = [], {}
    for name, (bone, art) in layers(figure).items():
        picture = f'{figure.model}/{name}'
        part = {'bone': bone, 'picture': picture}
        pictures[picture] = art
        if name == 'aura':
            part['below'] = True
        if name in ('face', 'gaze'):
            part['faces'] = {}
            for face in faces:
                changed = layers(figure, face)[name][1]
                if changed != art:
                    part['faces'][face] = f'{picture}/{face}'
                    pictures[f'{picture}/{face}'] = changed
        parts.append(part)
    size = round(figure.size * (PET_SIZE if figure.role == 'PET' else 1), 3)
    described = {'atlas': atlas(figure), 'size': size, 'parts': parts, 'clips': clips}
    if 'body' in figure.parts and 'data-shadow' in figure.parts['body'][0]['body'].attrib:
        described['shadow'] = float(figure.parts['body'][0]['body'].get('data-shadow'))
    if figure.is_hero or figure.role == 'PET':
        described['close'] = figure.model  # the atlas of its pictures for a large figure on a screen
    return described, pictures
