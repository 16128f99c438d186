"""Synthesises the sound effects in effects.txt: layers of filtered noise, tones, struck objects and sampled notes."""
import random
import re

import numpy as np

from mixing import apply_filter, k_weighting, mean_squares, reverberate
from score import Chord, Part, append_bar, key_number
from synth import LEAD_IN, RATE, Synthesiser, perform

# Loudest tenth of a second by kind, in LUFS: jingles and effects are louder than the music, buttons and hits are not.
LOUDNESS = {'ui': -17.5, 'jingle': -14.5, 'effect': -14, 'battle': -18.5}

PEAK = .5  # headroom, because several effects play at once
TREBLE_BOOST = 2.5  # dB an octave from 1 to 4 kHz, for small speakers

MAX_SECONDS = 6
PRE_ROLL = .2  # seconds before the first layer: sampled notes with a slow attack start early

# Partials of struck materials (modal synthesis): frequency as a multiple of the pitch, amplitude, relative decay time.
MATERIALS = {
    'bell': ((.5, .5, 1), (1, 1, .8), (1.19, .5, .6), (1.5, .3, .5), (2, .7, .5), (2.51, .3, .3), (3.01, .25, .25),
             (4.1, .12, .15)),
    'chime': ((1, 1, 1), (2.76, .45, .5), (5.4, .2, .25), (8.9, .06, .12)),
    'glass': ((1, 1, 1), (2.32, .6, .7), (4.25, .35, .45), (6.63, .15, .3)),
    'steel': ((1, .8, 1), (1.47, 1, .8), (2.09, .7, .7), (2.56, .6, .6), (3.39, .4, .4), (4.07, .25, .3)),
    'wood': ((1, 1, 1), (2.57, .4, .5), (4.95, .15, .3)),
    'stone': ((1, 1, 1), (1.62, .8, .7), (2.41, .6, .5), (3.3, .4, .35), (4.7, .25, .25)),
    'skin': ((1, 1, 1), (1.59, .5, .6), (2.14, .3, .45), (2.65, .2, .3)),
}

# Amplitude envelopes over time from 0 to 1.
ENVELOPES = {
    'hit': lambda time: np.exp(-6 * time),
    'puff': lambda time: np.sin(np.pi * time ** .6) ** 2,
    'rise': lambda time: time ** 2.5,
    'hold': np.ones_like,
}


def read_pitches(text):
    """Frequencies in Hz, from '440', 'a4' or a glide such as '900>5200>1400'."""
    return [float(word) if word[0].isdigit() else 440 * 2 ** ((key_number(word) - 69) / 12) for word in text.split('>')]


def glide(text, size):
    """The frequency over time."""
    points = np.log(read_pitches(text))
    return np.exp(np.interp(np.linspace(0, 1, size), np.linspace(0, 1, len(points)), points))


def envelope(form, size):
    """With short fades at both ends, against clicks."""
    fades = np.clip(np.minimum(np.arange(size) / 90, np.arange(size)[::-1] / 400), 0, 1)
    return fades * ENVELOPES[form](np.linspace(0, 1, size))


# ---------------------------------------------------------------- layers, named like in recipes

def wind(rng, pitch, seconds, width='1', form='puff'):
    """Noise through a moving band-pass filter: breath, blades, flames, water."""
    size, hop = int(float(seconds) * RATE), 256
    frames = size // hop + 4
    octaves = np.log2(np.maximum(np.fft.rfftfreq(1024, 1 / RATE), 20))
    band = np.exp(-((octaves - np.log2(glide(pitch, frames))[:, None]) / float(width)) ** 2 * 2)
    noise = np.fft.irfft(band * np.exp(2j * np.pi * rng.random(band.shape)), 1024) * np.hanning(1024)
    out = np.zeros(frames * hop + 1024)
    for number, frame in enumerate(noise):
        out[number * hop:number * hop + 1024] += frame
    return out[512:512 + size] * envelope(form, size)


def tone(rng, pitch, seconds, form='hit', overtones='0'):
    """A gliding sine wave, with overtones if their relative amplitude isn't 0."""
    size, count = int(float(seconds) * RATE), 1 if overtones == '0' else 6
    phase = 2 * np.pi * np.cumsum(glide(pitch, size)) / RATE
    return sum(np.sin(phase * (1 + n)) * float(overtones) ** n for n in range(count)) * envelope(form, size)


def ring(rng, material, pitch, seconds):
    """A struck object: inharmonic partials that decay, after a short burst of noise."""
    seconds = float(seconds)
    time = np.arange(int(seconds * RATE)) / RATE
    base, out = read_pitches(pitch)[0], 0
    for multiple, amplitude, decay in MATERIALS[material]:
        if base * multiple < 15000:
            detuning = 1 + rng.normal() * .002
            wave = np.sin(2 * np.pi * base * multiple * detuning * time)
            out = out + amplitude * wave * np.exp(-6.9 * time / (seconds * decay))
    attack = out[:300]
    attack += rng.normal(size=len(attack)) * np.exp(-np.arange(len(attack)) / 60) * .15
    return out * np.clip(time / .0015, 0, 1) * envelope('hold', len(time))


def sparks(rng, material, pitch, seconds, count, form='hit'):
    """Many small strikes at random times and pitches: embers, ice, coins, drops."""
    size, pitches = int(float(seconds) * RATE), np.log(read_pitches(pitch))
    out = np.zeros(size + RATE // 4)
    for start in np.sort(rng.random(int(count))) ** (.6 if form == 'rise' else 1.6) * size:
        strike = ring(rng, material, str(np.exp(rng.uniform(pitches[0], pitches[-1]))), rng.uniform(.02, .12))
        out[int(start):int(start) + len(strike)] += strike * rng.uniform(.2, 1)
    return out


def play(rng, instrument, seconds, *tokens):
    """Sampled notes, written like a bar of a tune."""
    part = Part('', instrument, {'range': 'c4-c6'})
    append_bar(part, ' '.join(tokens), 0, 4, [(0, 99, Chord('C', range(0, 12, 2)))], 0)
    events = list(perform(part, 0, 4, float(seconds) / 4, random.Random(str(tokens))))
    sound = Synthesiser().play([instrument], events, int((float(seconds) + 2) * RATE))[0][0]
    return sound[int((LEAD_IN - PRE_ROLL) * RATE):]


GENERATORS = {'wind': wind, 'tone': tone, 'ring': ring, 'sparks': sparks, 'play': play}


# ---------------------------------------------------------------- whole effects

def peak_power(sound):
    """The K-weighted power of the loudest tenth of a second, as heard from two speakers."""
    return 2 * mean_squares(apply_filter(np.pad(sound, 4000)[None], k_weighting), .1).max()


def render_layer(rng, generator, words):
    """A layer and its start in seconds, from a recipe such as 'ring wood a5 .1 -3 @.02'."""
    start = sum(float(word[1:]) for word in words if word[0] == '@')
    gain = sum(float(word) for word in words if re.fullmatch(r'-\d+', word))
    words = [word for word in words if word[0] != '@' and not re.fullmatch(r'-\d+', word)]
    sound = GENERATORS[generator](rng, *words)
    return sound * 10 ** (gain / 20) / np.sqrt(peak_power(sound)), start + (0 if generator == 'play' else PRE_ROLL)


def trim(sound):
    """Removes silence at both ends and fades out."""
    audible = np.flatnonzero(np.abs(sound) > np.abs(sound).max() * 10 ** -2.5)
    sound = sound[max(0, audible[0] - 20):audible[-1] + 1]
    fade = min(len(sound), 1300)
    sound[-fade:] *= np.linspace(1, 0, fade) ** 2
    return sound


def count_takes(recipe):
    """The number of variations, which are files of their own."""
    takes = re.search(r'takes (\d)', recipe)
    return int(takes[1]) if takes else 1


def vary(sound, semitones, treble):
    """Changes the pitch by resampling, and the treble by `treble` dB an octave."""
    sound = np.interp(np.arange(0, len(sound), 2 ** (semitones / 12)), np.arange(len(sound)), sound)
    freq = np.fft.rfftfreq(len(sound), 1 / RATE)
    gains = 10 ** (treble / 20 * np.clip(np.log2(freq / 1000 + .01), 0, 2))
    return np.fft.irfft(np.fft.rfft(sound) * gains, len(sound))


def render(name, kind, recipe, take=0):
    rng = np.random.default_rng(sum(map(ord, name)) + 1000 * take)
    mix, reverb, variation = np.zeros(RATE * MAX_SECONDS), None, 0
    for layer in recipe.split(';'):
        word, *words = layer.split()
        if word == 'room':
            reverb = [float(word) for word in words]
            continue
        if word == 'takes':
            variation = float(words[1])
            continue
        sound, start = render_layer(rng, word, words)
        start = int(start * RATE)
        sound = sound[:len(mix) - start]
        mix[start:start + len(sound)] += sound
    if reverb:
        mix = mix + reverb[1] * reverberate(np.stack([mix, mix]), reverb[0], rng)[0]
    mix = trim(vary(mix, variation * (0, 1, -1, .5)[take], TREBLE_BOOST + (0, -1, 1, 2)[take]))
    mix *= 10 ** ((LOUDNESS[kind] + .691) / 20) / np.sqrt(peak_power(mix))
    return (np.tanh(mix / PEAK) * PEAK)[None]  # soft clipping
