#!/usr/bin/python3
"""Checks tunes and sounds without listening to them.
check.py [TUNE...]       reads the scores: range, resting tones, rubbing voices
check.py mix TUNE...     plays the parts one by one: which notes of a melody are covered by the others
check.py built           measures the finished files"""
import subprocess
import sys

import numpy as np

from band import RATE, is_drum
from make import SOUNDS, read_kinds, score_path, sound_path
from mixing import k_weighting, loudness, play_parts
from score import chord_at, read

NAMES = 'c c# d eb e f f# g ab a bb b'.split()

# Steps above the root that may rest on a beat, besides the tones of the chord.
COLOURS = {'major': {2, 9, 11, 7}, 'minor': {2, 5, 10, 7}, 'seventh': {2, 9, 7}, 'open': {2, 3, 4, 5, 7, 9, 10}}

RANGES = {
    'flute': (60, 96), 'recorder': (65, 93), 'clarinet': (50, 88), 'oboe': (58, 88), 'bassoon': (34, 72),
    'horn': (38, 77), 'trumpet': (54, 82), 'trombone': (40, 72), 'tuba': (28, 58), 'violin': (55, 96),
    'cello': (36, 76), 'bass': (28, 60),
}


def resting_tones(chord):
    if 3 in chord.tones:
        kind = 'minor'
    elif 4 not in chord.tones:
        kind = 'open'
    else:
        kind = 'seventh' if 10 in chord.tones else 'major'
    return {(chord.root + step) % 12 for step in COLOURS[kind]} | chord.classes | {chord.bass}


def find_faults(tune):
    """(bar, sentence)"""
    sounding = []
    for part in tune.parts.values():
        if not part.notes:
            yield 0, f'{part.name} never plays'
        if is_drum(part):
            continue
        low, high = RANGES.get(part.instrument, (24, 108))
        for note in part.notes:
            chord = chord_at(tune.chords, note.start)
            name, beat = NAMES[note.key % 12], note.start % tune.meter
            if not low <= note.key <= high:
                yield note.start / tune.meter, f'{part.name} cannot play {name}{note.key // 12 - 1}'
            strong = note.length >= 1 or note.length >= .5 and beat in (0, 2 if tune.meter == 4 else 0)
            if strong and note.key % 12 not in resting_tones(chord):
                yield note.start / tune.meter, f'{part.name} rests on {name} over {chord.text}'
            sounding.append((note.start, note.start + note.length, note.key, part.name, chord.text))
    yield from find_rubbing(sorted(sounding), tune.meter)


def find_rubbing(sounding, meter):
    for index, (start, end, key, name, chord) in enumerate(sounding):
        for start2, end2, key2, name2, _ in sounding[index + 1:]:
            if start2 >= end:
                break
            if abs(key - key2) in (1, 13) and min(end, end2) - start2 >= .75:
                pair = f'{name} {NAMES[key % 12]} rubs against {name2} {NAMES[key2 % 12]}'
                yield start2 / meter, f'{pair} over {chord}'


def find_covered(tune):
    """For each melody the notes that the other parts drown, overtone by overtone."""
    window = np.hanning(8192)
    octaves = np.log2(np.maximum(np.fft.rfftfreq(8192, 1 / RATE), 1) / 440)
    stems = play_parts(tune)
    mix = sum(sound for _, sound in stems)

    def spectrum(sound, start):
        return np.abs(np.fft.rfft(np.resize(sound.sum(0)[start:start + 8192], 8192) * window)) ** 2

    for part, own in stems:
        if is_drum(part) or 'range' in part.options:
            continue
        hidden = []
        for note in part.notes:
            start = int(note.start / tune.beats * mix.shape[1])
            heard, others = spectrum(own, start), spectrum(mix - own, start)
            bands = [abs(octaves - (note.key - 69) / 12 - np.log2(over)) < .12 for over in (1, 2, 3)]
            if all(heard[band].sum() < others[band].sum() for band in bands):
                hidden.append(f'{note.start / tune.meter + 1:.2f}')
        yield f'{part.name}: {len(hidden)} of {len(part.notes)} notes covered, in bars {" ".join(hidden[:9])}'


def measure(name, kind):
    raw = subprocess.run(['oggdec', '-Q', '-R', '-o', '-', sound_path(name, kind)], capture_output=True, check=True).stdout
    sound = np.frombuffer(raw, '<i2').reshape(-1, 2 if kind == 'music' else 1).T / 32768
    power = (np.abs(np.fft.rfft(sound)) ** 2).sum(0)
    text = (f'{name:24}{sound.shape[1] / RATE:6.2f} s  peak {20 * np.log10(np.abs(sound).max()):5.1f} dB'
            f'  above 2 kHz {100 * power[int(2000 * sound.shape[1] / RATE):].sum() / power.sum():3.0f} %')
    if kind == 'music':
        # A click at the seam is a sharp bend.
        bend = np.abs(np.diff(np.roll(sound, 9999, axis=1)[:, :19998], 2)).max(0)
        seam = bend[9994:10002].max() / np.percentile(bend, 99.5)
        left, right = 10 * np.log10((sound ** 2).sum(1))
        text += f'  {loudness(sound):5.1f} LUFS  right {right - left:+.1f} dB  seam {seam:.1f} (click above 3)'
    return text


def main(*words):
    if words == ('built',):
        for name, kind in read_kinds().items():
            print(measure(name, kind))
        return
    mix = words[:1] == ('mix',)
    for name in words[mix:] or sorted(path.stem for path in SOUNDS.glob('BGM_*.txt')):
        tune = read(score_path(name))
        print(f'{name}: {tune.bars} bars, {tune.seconds:.0f} s')
        if mix:
            lines = find_covered(tune)
        else:
            lines = (f'bar {bar + 1:5.2f}  {text}' for bar, text in sorted(set(find_faults(tune))))
        for line in lines:
            print('  ' + line)


if __name__ == '__main__':
    main(*sys.argv[1:])
