"""Key frame animation: the clips of the figures, one set for all heroes and one for all beasts."""
from sources import lines

CHANNELS = 'r', 'x', 'y', 'sx', 'sy'  # rotation in degrees clockwise, translation, scale
REST = 0, 0, 0, 1, 1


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


def tangent(keys, i, loop):
    """The slope of the curve at a key. It is 0 at extremes, so the curve eases there and never overshoots."""
    last = len(keys) - 1
    if not loop and i in (0, last):
        return 0
    before = keys[i] - keys[i - 1] if i else keys[last] - keys[last - 1]
    after = keys[i + 1] - keys[i] if i < last else keys[1] - keys[0]
    return 2 * before * after / (before + after) if before * after > 0 else 0


def interpolate(keys, t, loop):
    """A monotone cubic Hermite spline through evenly spaced keys, at t from 0 to 1."""
    last = len(keys) - 1
    i = int(t * last)
    if i >= last:
        return keys[last]
    t, delta = t * last - i, keys[i + 1] - keys[i]
    start, end = tangent(keys, i, loop), tangent(keys, i + 1, loop)
    bend = 3 * delta - 2 * start - end
    return keys[i] + t * (start + t * (bend + t * (delta - start - bend)))


def sample(name, t):
    """The pose, bone -> (r, x, y, sx, sy), and the face at t from 0 to 1."""
    clip, pose = CLIPS[name], {}
    for channel, keys in clip['channels'].items():
        bone, _, kind = channel.partition('.')
        pose.setdefault(bone, list(REST))[CHANNELS.index(kind)] = interpolate(keys, t, clip['loop'])
    faces = clip['faces']
    return pose, faces[round(t * (len(faces) - 1))] if faces else ''
