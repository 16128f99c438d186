"""The clips of the figures: key frames for each bone, one set for all heroes and one for all beasts."""
import math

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


def moment(name, part):
    """bone -> (r, x, y, sx, sy), and the face, at a part of a clip from 0 to 1."""
    clip, pose = CLIPS[name], {}
    for channel, keys in clip['channels'].items():
        bone, _, kind = channel.partition('.')
        last = len(keys) - 1
        i = min(int(part * last), last)
        eased = (1 - math.cos((part * last - i) * math.pi)) / 2  # keys are evenly spaced, eased in and out
        value = keys[i] + (keys[min(i + 1, last)] - keys[i]) * eased
        pose.setdefault(bone, list(AT_REST))[CHANNELS.index(kind)] = value
    faces = clip['faces']
    return pose, faces[round(part * (len(faces) - 1))] if faces else ''
