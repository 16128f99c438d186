"""Mixes what the band plays. Music is mixed on a closed circle of time, so a tune has no seam."""
import ctypes
import random

import numpy as np

from band import LEAD_IN, RATE, Players, is_drum, perform

TAIL = 8  # seconds that ring on after the last beat; they are folded into the beginning
MUSIC_LEVEL = -14.5  # LUFS
PEAK = 10 ** (-3.5 / 20)  # what music reaches at most: compressing the file adds a little

# How the energy of a well mixed piece falls from 50 Hz to 13 kHz: about half a dB each third of an octave, which is
# 4.4 dB an octave in a plain spectrum, and less of what no phone can play. Music is brought near to it, by so many dB
# at most: below 250 Hz more than a little would boom.
TONE = -.45 * np.arange(25) - np.pad([8, 5, 2], (0, 22))
LESS, MORE = -8, np.repeat([8, 14], [8, 17])

if hasattr(ctypes.CDLL(None), 'mallopt'):  # keep big blocks for the next use: twice as fast
    ctypes.CDLL(None).mallopt(-3, 1 << 30)
    ctypes.CDLL(None).mallopt(-1, 1 << 30)


def k_weighting(freq):
    """How strongly a frequency counts for loudness (ITU-R BS.1770)."""
    turn = np.exp(-2j * np.pi * freq / 48000)
    shelf = (1.53512485958697 - 2.69169618940638 * turn + 1.19839281085285 * turn ** 2) / \
        (1 - 1.69065929318241 * turn + .73248077421585 * turn ** 2)
    floor = (1 - turn) ** 2 / (1 - 1.99004745483398 * turn + .99007225036621 * turn ** 2)
    return np.abs(shelf * floor)


def through(sound, answer, size=1 << 14):
    """Sends a closed loop through a filter, block by block: `answer` gives the filter for an array of frequencies,
    and must fade within half of `size` samples."""
    half, length = size // 2, sound.shape[-1]
    filt = answer(np.fft.rfftfreq(size, 1 / RATE))
    out = np.empty(sound.shape, np.float32)
    around = np.pad(sound, ((0, 0), (half, size)), 'wrap')
    for start in range(0, length, half):
        block = np.fft.irfft(np.fft.rfft(around[:, start + half // 2:start + half // 2 + size]) * filt, size)
        stop = min(half, length - start)
        out[:, start:start + stop] = block[:, half // 2:half // 2 + stop]
    return out


def moments(sound, window):
    """Energy of each `window` seconds, in steps of a quarter of it."""
    sums = np.concatenate([[0], np.cumsum((sound.astype(float) ** 2).sum(0))])
    size = min(int(window * RATE), len(sums) - 2)
    return (sums[size::size // 4] - sums[:-size:size // 4]) / (window * RATE)


def loudness(sound):
    """LUFS of [left, right][sample], the quiet moments left out."""
    blocks = moments(through(sound, k_weighting), .4)
    loud = blocks[blocks > 10 ** -6.9309]
    return -.691 + 10 * np.log10(loud[loud > loud.mean() / 10].mean())


def impulse_response(seconds, dice):
    """The answer of a room: noise that dies away, the high tones first. One for each ear."""
    size = int(seconds * 1.2 * RATE)
    time = np.arange(size) / RATE
    noise = np.fft.rfft(dice.normal(size=(2, size)))
    freq, answer = np.fft.rfftfreq(size, 1 / RATE), 0
    bands = (80, 250, .8), (250, 1000, 1), (1000, 2500, .9), (2500, 5000, .7), (5000, 11000, .5)
    for low, high, share in bands:
        band = np.fft.irfft(noise * ((freq > low) & (freq < high)), size)
        answer = answer + band * np.exp(-6.9 * time / (seconds * share)) * share
    answer *= np.clip((time - .012) / .03, 0, 1)
    return answer / np.sqrt((answer ** 2).sum(1, keepdims=True))


def reverberate(sound, seconds, dice):
    answer = impulse_response(seconds, dice)
    size = 1 << int(np.ceil(np.log2(answer.shape[1] * 4)))
    return through(sound, lambda freq: np.fft.rfft(np.pad(answer, ((0, 0), (0, size - answer.shape[1])))), size)


def place(part, sound, length):
    """One turn of a part's loop, as loud, bright and far to the side as its line in the score says."""
    lead = int((LEAD_IN - .025) * RATE)  # begin a breath before the first beat
    loop = sound[:, lead:lead + length]
    loop[:, :sound.shape[1] - lead - length] += sound[:, lead + length:]
    loop[:, -lead:] += sound[:, :lead]
    if 'voices' not in part.options:
        loop[1] = loop[0]  # a single player sits in one place; the room makes it wide
    vol, pan, far, bright = (part.option(name) for name in ('vol', 'pan', 'far', 'bright'))
    lowest = 25 if is_drum(part) else 440 * 2 ** ((min(note.key for note in part.notes) - 69) / 12)

    def tone(freq):
        freq = np.maximum(freq, 1)
        shine = 10 ** ((bright - 3 * far) / 20 * np.clip(np.log2(freq / 1500), 0, 2))
        return shine / np.sqrt(1 + (lowest * .7 / freq) ** 6)
    loop = through(loop, tone)
    heard = moments(through(loop, k_weighting), .1)  # the loud moments count, not the gaps between them
    loop *= 10 ** (vol / 20) / np.sqrt(np.percentile(heard[heard > heard.max() * 1e-3], 90))
    angle = (pan + 1) * np.pi / 4
    return loop * np.sqrt(2) * np.array([[np.cos(angle)], [np.sin(angle)]])


def correct_tone(sound):
    """Takes away what booms and adds what is muffled, over whole octaves: the colour of the instruments stays."""
    size, centres = 16384, 50 * 2 ** (np.arange(25) / 3)
    spectrum = sum(np.abs(np.fft.rfft(sound[:, start:start + size] * np.hanning(size))) ** 2
                   for start in range(0, sound.shape[1] - size, size)).sum(0)
    freq = np.maximum(np.fft.rfftfreq(size, 1 / RATE), 1)
    near = np.exp(-4 * np.log2(freq / centres[:, None]) ** 2)
    gains = np.zeros(25)

    def answer(freq):
        return 10 ** (np.interp(np.log(np.maximum(freq, 1)), np.log(centres), gains) / 20)
    for _ in range(5):
        missing = TONE - 10 * np.log10(near @ (spectrum * answer(freq) ** 2))
        gains = np.clip(gains + missing - missing[9:16].mean(), LESS, MORE)  # 400 to 1600 Hz stay about as they are
    return through(sound, answer)


def limit(sound):
    """Turns the loudest moments down, from 5 ms before to 5 ms after."""
    step, reach = 32, 7
    blocks = np.abs(np.resize(sound, (len(sound), -(-sound.shape[1] // step) * step))).max(0).reshape(-1, step).max(1)
    need = np.minimum(1, PEAK / np.pad(blocks, 2 * reach, 'wrap'))
    lowest = np.lib.stride_tricks.sliding_window_view(need, 2 * reach + 1).min(1)
    window = np.hanning(2 * reach + 1)
    gain = np.convolve(lowest, window / window.sum(), 'valid')
    return sound * np.interp(np.arange(sound.shape[1]) / step - .5, np.arange(len(gain)), gain)


def master(sound):
    """Makes a mix ready to be heard on small speakers: even in tone, from both sides alike, and loud enough."""
    sound = correct_tone(sound)
    sound = sound / np.sqrt((through(sound, k_weighting) ** 2).mean(1, keepdims=True))
    for _ in range(2):  # limiting takes away a little
        sound = limit(sound * 10 ** ((MUSIC_LEVEL - loudness(sound)) / 20))
    return sound


def play_parts(tune):
    """Each part with one turn of its loop."""
    dice = random.Random(tune.name)
    length = int(tune.seconds * RATE)
    beat = length / RATE / tune.beats
    parts = [part for part in tune.parts.values() if part.notes]
    events = [event for seat, part in enumerate(parts) for event in perform(part, seat, tune.meter, beat, dice)]
    seats = Players().play([part.instrument for part in parts], events, length + int((LEAD_IN + TAIL) * RATE))
    return [(part, place(part, sound, length)) for part, sound in zip(parts, seats)]


def record(tune):
    """Plays a tune and mixes it: [left, right][sample], one turn of the loop."""
    dry = wet = 0
    for part, loop in play_parts(tune):
        far, echo = part.option('far'), part.option('echo')
        dry = dry + loop * (1 - .4 * far)
        wet = wet + loop * (.25 + .75 * far)
        for turn in range(1, 5 if echo else 0):  # every three quarters of a beat, from side to side
            shift = int(.75 * 60 / float(tune.settings['tempo']) * turn * RATE)
            wet = wet + np.roll(loop[::(-1) ** turn], shift, axis=1) * .7 * echo ** turn
    seconds, amount = (float(value) for value in tune.settings['room'].split())
    dry = dry + amount * reverberate(wet, seconds, np.random.default_rng(len(tune.name)))
    return master(dry)
