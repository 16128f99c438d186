"""Effects, one line each in effects.txt: layers of moving noise, tones, struck things and sampled notes."""
import random
import re

import numpy as np

from band import LEAD_IN, RATE, Players, perform
from mixing import k_weighting, moments, reverberate, through
from score import Chord, Part, key_number, write_bar

# Loudest tenth of a second by kind, in LUFS: what tells something stands above the music, blows stand beside it.
LEVELS = {'ui': -17.5, 'jingle': -14.5, 'effect': -14, 'battle': -18.5}

PEAK = .5  # what an effect reaches at most: others sound with it
SHINE = 2.5  # dB an octave from 1 to 4 kHz: small speakers say the rest too loud

LONGEST = 6  # seconds
EARLY = .2  # strings must start before their beat

# What a thing answers when struck: (multiple of the pitch, loudness, how long it rings).
THINGS = {
    'bell': ((.5, .5, 1), (1, 1, .8), (1.19, .5, .6), (1.5, .3, .5), (2, .7, .5), (2.51, .3, .3), (3.01, .25, .25),
             (4.1, .12, .15)),
    'chime': ((1, 1, 1), (2.76, .45, .5), (5.4, .2, .25), (8.9, .06, .12)),
    'glass': ((1, 1, 1), (2.32, .6, .7), (4.25, .35, .45), (6.63, .15, .3)),
    'steel': ((1, .8, 1), (1.47, 1, .8), (2.09, .7, .7), (2.56, .6, .6), (3.39, .4, .4), (4.07, .25, .3)),
    'wood': ((1, 1, 1), (2.57, .4, .5), (4.95, .15, .3)),
    'stone': ((1, 1, 1), (1.62, .8, .7), (2.41, .6, .5), (3.3, .4, .35), (4.7, .25, .25)),
    'skin': ((1, 1, 1), (1.59, .5, .6), (2.14, .3, .45), (2.65, .2, .3)),
}

# How loudness runs from 0 to 1. hit: at once, then dies away. puff: up and down. rise: grows and stops. hold: stays.
SHAPES = {
    'hit': lambda time: np.exp(-6 * time),
    'puff': lambda time: np.sin(np.pi * time ** .6) ** 2,
    'rise': lambda time: time ** 2.5,
    'hold': np.ones_like,
}


def pitch(text):
    """'440', 'a4' or a path of them: '900>5200>1400'"""
    return [float(word) if word[0].isdigit() else 440 * 2 ** ((key_number(word) - 69) / 12) for word in text.split('>')]


def path(text, size):
    points = np.log(pitch(text))
    return np.exp(np.interp(np.linspace(0, 1, size), np.linspace(0, 1, len(points)), points))


def shape(form, size):
    edge = np.clip(np.minimum(np.arange(size) / 90, np.arange(size)[::-1] / 400), 0, 1)
    return edge * SHAPES[form](np.linspace(0, 1, size))


def wind(dice, where, seconds, width='1', form='puff'):
    """Noise in a band that moves: breath, blades, flames, water."""
    size, hop = int(float(seconds) * RATE), 256
    frames = size // hop + 4
    octaves = np.log2(np.maximum(np.fft.rfftfreq(1024, 1 / RATE), 20))
    band = np.exp(-((octaves - np.log2(path(where, frames))[:, None]) / float(width)) ** 2 * 2)
    noise = np.fft.irfft(band * np.exp(2j * np.pi * dice.random(band.shape)), 1024) * np.hanning(1024)
    out = np.zeros(frames * hop + 1024)
    for number, frame in enumerate(noise):
        out[number * hop:number * hop + 1024] += frame
    return out[512:512 + size] * shape(form, size)


def tone(dice, where, seconds, form='hit', colour='0'):
    """A gliding tone; colour adds overtones."""
    size, overtones = int(float(seconds) * RATE), 1 if colour == '0' else 6
    turn = 2 * np.pi * np.cumsum(path(where, size)) / RATE
    return sum(np.sin(turn * (1 + n)) * float(colour) ** n for n in range(overtones)) * shape(form, size)


def ring(dice, thing, where, seconds):
    """A struck thing: a few odd overtones that die away, the high ones first."""
    seconds = float(seconds)
    time = np.arange(int(seconds * RATE)) / RATE
    base, out = pitch(where)[0], 0
    for multiple, loud, long in THINGS[thing]:
        if base * multiple < 15000:
            lean = 1 + dice.normal() * .002
            wave = np.sin(2 * np.pi * base * multiple * lean * time)
            out = out + loud * wave * np.exp(-6.9 * time / (seconds * long))
    stick = out[:300]
    stick += dice.normal(size=len(stick)) * np.exp(-np.arange(len(stick)) / 60) * .15
    return out * np.clip(time / .0015, 0, 1) * shape('hold', len(time))


def sparks(dice, thing, where, seconds, count, form='hit'):
    """Many small strikes: embers, ice, coins, drops."""
    size, places = int(float(seconds) * RATE), np.log(pitch(where))
    out = np.zeros(size + RATE // 4)
    for start in np.sort(dice.random(int(count))) ** (.6 if form == 'rise' else 1.6) * size:
        one = ring(dice, thing, str(np.exp(dice.uniform(places[0], places[-1]))), dice.uniform(.02, .12))
        out[int(start):int(start) + len(one)] += one * dice.uniform(.2, 1)
    return out


def play(dice, instrument, seconds, *signs):
    """Sampled notes, written like a bar of a tune."""
    part = Part('', instrument, {'range': 'c4-c6'})
    write_bar(part, ' '.join(signs), 0, 4, [(0, 99, Chord('C', range(0, 12, 2)))], 0)
    events = list(perform(part, 0, 4, float(seconds) / 4, random.Random(str(signs))))
    sound = Players().play([instrument], events, int((float(seconds) + 2) * RATE))[0][0]
    return sound[int((LEAD_IN - EARLY) * RATE):]


ACTIONS = {'wind': wind, 'tone': tone, 'ring': ring, 'sparks': sparks, 'play': play}


def energy(sound):
    return 2 * moments(through(np.pad(sound, 4000)[None], k_weighting), .1).max()  # one file, two ears


def layer(dice, action, words):
    """A layer and the seconds after which it begins, from the words of its recipe: 'ring wood a5 .1 -3 @.02'"""
    begin = sum(float(word[1:]) for word in words if word[0] == '@')
    loud = sum(float(word) for word in words if re.fullmatch(r'-\d+', word))
    words = [word for word in words if word[0] != '@' and not re.fullmatch(r'-\d+', word)]
    sound = ACTIONS[action](dice, *words)
    return sound * 10 ** (loud / 20) / np.sqrt(energy(sound)), begin + (0 if action == 'play' else EARLY)


def trim(sound):
    """Without the silence around it, and with a soft end."""
    heard = np.flatnonzero(np.abs(sound) > np.abs(sound).max() * 10 ** -2.5)
    sound = sound[max(0, heard[0] - 20):heard[-1] + 1]
    end = min(len(sound), 1300)
    sound[-end:] *= np.linspace(1, 0, end) ** 2
    return sound


def count_takes(recipe):
    """How many files a sound has."""
    takes = re.search(r'takes (\d)', recipe)
    return int(takes[1]) if takes else 1


def vary(sound, steps, shine):
    """A little higher or lower, brighter or duller."""
    sound = np.interp(np.arange(0, len(sound), 2 ** (steps / 12)), np.arange(len(sound)), sound)
    freq = np.fft.rfftfreq(len(sound), 1 / RATE)
    return np.fft.irfft(np.fft.rfft(sound) * 10 ** (shine / 20 * np.clip(np.log2(freq / 1000 + .01), 0, 2)), len(sound))


def render(name, kind, recipe, take=0):
    dice = np.random.default_rng(sum(map(ord, name)) + 1000 * take)
    total, space, lean = np.zeros(RATE * LONGEST), None, 0
    for text in recipe.split(';'):
        action, *words = text.split()
        if action == 'room':
            space = [float(word) for word in words]
            continue
        if action == 'takes':
            lean = float(words[1])
            continue
        sound, begin = layer(dice, action, words)
        begin = int(begin * RATE)
        sound = sound[:len(total) - begin]
        total[begin:begin + len(sound)] += sound
    if space:
        total = total + space[1] * reverberate(np.stack([total, total]), space[0], dice)[0]
    total = trim(vary(total, lean * (0, 1, -1, .5)[take], SHINE + (0, -1, 1, 2)[take]))
    total *= 10 ** ((LEVELS[kind] + .691) / 20) / np.sqrt(energy(total))
    return (np.tanh(total / PEAK) * PEAK)[None]
