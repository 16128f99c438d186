"""The clips of the figures: key frames for each bone, one set for all heroes and one for all beasts."""
from sources import lines

CHANNELS = 'r', 'x', 'y', 'sx', 'sy'  # degrees clockwise, a way in the figure's own units, scales
AT_REST = 0, 0, 0, 1, 1


def read_clips():
    """name -> {seconds, loop, faces, channels: 'bone.channel' -> keys}"""
    clips = {}
    for line in lines('figures/clips.txt'):
        name, *values = line.split()
        if name.startswith(('hero.', 'beast.')):
            clip = clips[name] = {'seconds': float(values[0]), 'loop': 'loop' in values, 'faces': [], 'channels': {}}
        elif name == 'mood':
            clip['faces'] = values
        else:
            clip['channels'][name] = [float(value) for value in values]
    return clips


CLIPS = read_clips()


def slope(keys, i, loop):
    """How steeply a movement flows through a key: not at all where it turns round."""
    last = len(keys) - 1
    if not loop and i in (0, last):
        return 0
    before = keys[i] - keys[i - 1] if i else keys[last] - keys[last - 1]
    after = keys[i + 1] - keys[i] if i < last else keys[1] - keys[0]
    return 2 * before * after / (before + after) if before * after > 0 else 0


def value(keys, part, loop):
    last = len(keys) - 1
    i = int(part * last)
    if i >= last:
        return keys[last]
    t, way = part * last - i, keys[i + 1] - keys[i]
    start, end = slope(keys, i, loop), slope(keys, i + 1, loop)
    bend = 3 * way - 2 * start - end
    return keys[i] + t * (start + t * (bend + t * (way - start - bend)))


def moment(name, part):
    """bone -> (r, x, y, sx, sy), and the face, at a part of a clip from 0 to 1."""
    clip, pose = CLIPS[name], {}
    for channel, keys in clip['channels'].items():
        bone, _, kind = channel.partition('.')
        pose.setdefault(bone, list(AT_REST))[CHANNELS.index(kind)] = value(keys, part, clip['loop'])
    faces = clip['faces']
    return pose, faces[round(part * (len(faces) - 1))] if faces else ''
