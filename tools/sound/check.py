#!/usr/bin/python3
"""Finds musical and technical faults in tunes and sounds.
check.py [TUNE...]       checks the scores: notes outside an instrument's range, non-chord tones, dissonances
check.py mix TUNE...     lists the notes of melodies that the other parts mask
check.py built           measures the sound files: peak, spectrum, loudness, balance, clicks where the loop repeats"""
import subprocess
import sys

import numpy as np

from make import SOUNDS, read_kinds, score_path, sound_path
from mixing import loudness, render_parts
from score import chord_at, read
from synth import RATE, is_drum

NAMES = 'c c# d eb e f f# g ab a bb b'.split()

# Tensions: semitones above the root that may be held on a beat, besides the tones of the chord.
TENSIONS = {'major': {2, 9, 11, 7}, 'minor': {2, 5, 10, 7}, 'seventh': {2, 9, 7}, 'open': {2, 3, 4, 5, 7, 9, 10}}

RANGES = {  # lowest and highest MIDI note
    'flute': (60, 96), 'recorder': (65, 93), 'clarinet': (50, 88), 'oboe': (58, 88), 'bassoon': (34, 72),
    'horn': (38, 77), 'trumpet': (54, 82), 'trombone': (40, 72), 'tuba': (28, 58), 'violin': (55, 96),
    'cello': (36, 76), 'bass': (28, 60),
}


def consonant_tones(chord):
    if 3 in chord.tones:
        kind = 'minor'
    elif 4 not in chord.tones:
        kind = 'open'
    else:
        kind = 'seventh' if 10 in chord.tones else 'major'
    return {(chord.root + step) % 12 for step in TENSIONS[kind]} | chord.pitch_classes | {chord.bass}


def find_faults(tune):
    """Yields (bar, message)."""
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
            accented = note.length >= 1 or note.length >= .5 and beat in (0, 2 if tune.meter == 4 else 0)
            if accented and note.key % 12 not in consonant_tones(chord):
                yield note.start / tune.meter, f'{part.name} holds the non-chord tone {name} over {chord.text}'
            sounding.append((note.start, note.start + note.length, note.key, part.name, chord.text))
    yield from find_dissonances(sorted(sounding), tune.meter)


def find_dissonances(sounding, meter):
    """Minor seconds and ninths that sound for three quarters of a beat or more."""
    for index, (start, end, key, name, chord) in enumerate(sounding):
        for start2, end2, key2, name2, _ in sounding[index + 1:]:
            if start2 >= end:
                break
            if abs(key - key2) in (1, 13) and min(end, end2) - start2 >= .75:
                pair = f'{name} {NAMES[key % 12]} is dissonant with {name2} {NAMES[key2 % 12]}'
                yield start2 / meter, f'{pair} over {chord}'


def find_masked(tune):
    """For each melody the notes whose first three harmonics are all louder in the other parts."""
    window = np.hanning(8192)
    octaves = np.log2(np.maximum(np.fft.rfftfreq(8192, 1 / RATE), 1) / 440)
    stems = render_parts(tune)
    mix = sum(sound for _, sound in stems)

    def spectrum(sound, start):
        return np.abs(np.fft.rfft(np.resize(sound.sum(0)[start:start + 8192], 8192) * window)) ** 2

    for part, own in stems:
        if is_drum(part) or 'range' in part.options:
            continue
        masked = []
        for note in part.notes:
            start = int(note.start / tune.beats * mix.shape[1])
            melody, others = spectrum(own, start), spectrum(mix - own, start)
            bands = [abs(octaves - (note.key - 69) / 12 - np.log2(harmonic)) < .12 for harmonic in (1, 2, 3)]
            if all(melody[band].sum() < others[band].sum() for band in bands):
                masked.append(f'{note.start / tune.meter + 1:.2f}')
        yield f'{part.name}: {len(masked)} of {len(part.notes)} notes masked, in bars {" ".join(masked[:9])}'


def measure(name, kind):
    command = ['oggdec', '-Q', '-R', '-o', '-', sound_path(name, kind)]
    samples = subprocess.run(command, capture_output=True, check=True).stdout
    sound = np.frombuffer(samples, '<i2').reshape(-1, 2 if kind == 'music' else 1).T / 32768
    power = (np.abs(np.fft.rfft(sound)) ** 2).sum(0)
    text = (f'{name:24}{sound.shape[1] / RATE:6.2f} s  peak {20 * np.log10(np.abs(sound).max()):5.1f} dB'
            f'  above 2 kHz {100 * power[int(2000 * sound.shape[1] / RATE):].sum() / power.sum():3.0f} %')
    if kind == 'music':
        # A click where the loop repeats shows in the second derivative.
        curvature = np.abs(np.diff(np.roll(sound, 9999, axis=1)[:, :19998], 2)).max(0)
        seam = curvature[9994:10002].max() / np.percentile(curvature, 99.5)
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
            lines = find_masked(tune)
        else:
            lines = (f'bar {bar + 1:5.2f}  {text}' for bar, text in sorted(set(find_faults(tune))))
        for line in lines:
            print('  ' + line)


if __name__ == '__main__':
    main(*sys.argv[1:])
