#!/usr/bin/python3
"""make.py [NAME...]: renders the music and sound effects in assets/sound from their scores, as Ogg Vorbis files.

Without names it renders missing and outdated files; `make.py --check` only lists them."""
import hashlib
import subprocess
import sys
import time
from concurrent.futures import ProcessPoolExecutor
from pathlib import Path

SOUNDS = Path(__file__).resolve().parents[2] / 'assets' / 'sound'


def read_kinds():
    """name -> kind, from sounds.tsv"""
    rows = [line.split('\t') for line in (SOUNDS / 'sounds.tsv').read_text(encoding='utf-8').splitlines()[1:]]
    return {row[0]: row[1] for row in rows}


def read_scores(kinds):
    """name -> score: the text of a tune, or the kind and recipe of an effect"""
    lines = [line.split(None, 1) for line in (SOUNDS / 'effects.txt').read_text(encoding='utf-8').splitlines()]
    recipes = {line[0]: line[1].strip() for line in lines if line and line[0] != '//'}
    return {name: score_path(name).read_text(encoding='utf-8') if kind == 'music' else f'{kind} {recipes[name]}'
            for name, kind in kinds.items()}


def score_path(name):
    return SOUNDS / f'{name}.txt'


def sound_path(name, kind, take=0):
    """Hit.ogg; further takes are Hit.2.ogg and so on"""
    return SOUNDS / ('Effect' if kind in ('effect', 'battle') else '') / f'{name}{f".{take + 1}" if take else ""}.ogg'


def score_comment(score):
    """A Vorbis comment with a hash of the score, which tells outdated files."""
    return 'SCORE=' + hashlib.sha256(score.encode()).hexdigest()[:16]


def is_outdated(name, kind, score):
    path = sound_path(name, kind)
    return not path.exists() or score_comment(score).encode() not in path.read_bytes()[:4096]


def make(name, kind, score):
    """Returns the length in seconds."""
    import effects  # slow to load, and not needed for --check
    import mixing
    from score import read
    from synth import RATE
    if kind == 'music':
        takes = [mixing.render(read(score_path(name)))]
    else:
        recipe = score.split(None, 1)[1]
        takes = [effects.render(name, kind, recipe, take) for take in range(effects.count_takes(recipe))]
    for old in sound_path(name, kind).parent.glob(f'{name}.?.ogg'):
        old.unlink()
    for number, sound in enumerate(takes):
        write(sound_path(name, kind, number), sound, RATE, '3' if kind == 'music' else '4', score_comment(score))
    return takes[0].shape[1] / RATE


def write(path, sound, rate, quality, comment):
    import numpy as np
    dither = np.random.default_rng(1).triangular(-1, 0, 1, sound.T.shape)
    samples = np.clip(np.round(sound.T * 32767 + dither), -32768, 32767).astype('<i2').tobytes()
    path.parent.mkdir(exist_ok=True)
    subprocess.run(['oggenc', '-Q', '-r', '-B', '16', '-C', str(len(sound)), '-R', str(rate), '-q', quality,
                    '--serial', '1', '-c', comment, '-o', path, '-'], input=samples, check=True)


def main(*arguments):
    kinds = read_kinds()
    scores = read_scores(kinds)
    outdated = [name for name in kinds if is_outdated(name, kinds[name], scores[name])]
    if arguments == ('--check',):
        if outdated:
            print(f'Outdated sound files: {", ".join(outdated)}. Run tools/sound/make.py.')
        return
    unknown = set(arguments) - set(kinds)
    if unknown:
        sys.exit(f'Not in sounds.tsv: {", ".join(sorted(unknown))}.')

    begin = time.time()
    names = sorted(arguments or outdated, key=lambda name: kinds[name] != 'music')  # the slowest first
    with ProcessPoolExecutor() as pool:
        lengths = pool.map(make, names, map(kinds.get, names), map(scores.get, names))
        for name, seconds in zip(names, lengths):
            print(f'{name:24} {seconds:6.2f} s')
    print(f'{len(names)} sounds in {time.time() - begin:.0f} s')


if __name__ == '__main__':
    main(*sys.argv[1:])
