"""Mixes and masters tunes: panning, equalising, echo, reverb, loudness normalisation and limiting.

Tunes loop: whatever sounds after the last beat, such as reverb, is mixed into the beginning. So there is no seam.
"""
import ctypes
import random

import numpy as np

from synth import LEAD_IN, RATE, Synthesiser, is_drum, perform

TAIL = 8  # seconds of decay after the last beat; they are mixed into the beginning
MUSIC_LOUDNESS = -14.5  # LUFS
PEAK = 10 ** (-3.5 / 20)  # headroom, because lossy compression raises peaks a little

# Target spectrum of the equaliser, in dB for each third of an octave from 50 Hz to 13 kHz. It falls by .45 dB a band,
# and by 2.3 dB above 1600 Hz, as in orchestral music: more treble would tire the ears. It has less bass, because phones
# can't play it. Gains are limited: below 250 Hz, higher ones would boom.
TARGET_SPECTRUM = -.45 * np.arange(25) - np.pad([8, 5, 2], (0, 22)) - 1.85 * np.maximum(0, np.arange(25) - 15)
MIN_GAIN, MAX_GAINS = -8, np.repeat([8, 14], [8, 17])

if hasattr(ctypes.CDLL(None), 'mallopt'):  # reuse large blocks instead of returning them to the system: twice as fast
    ctypes.CDLL(None).mallopt(-3, 1 << 30)
    ctypes.CDLL(None).mallopt(-1, 1 << 30)


def k_weighting(freq):
    """The frequency response of K-weighting, for loudness measurements (ITU-R BS.1770)."""
    z = np.exp(-2j * np.pi * freq / 48000)
    high_shelf = (1.53512485958697 - 2.69169618940638 * z + 1.19839281085285 * z ** 2) / \
        (1 - 1.69065929318241 * z + .73248077421585 * z ** 2)
    high_pass = (1 - z) ** 2 / (1 - 1.99004745483398 * z + .99007225036621 * z ** 2)
    return np.abs(high_shelf * high_pass)


def apply_filter(sound, response, size=1 << 14):
    """Filters a loop by FFT convolution in overlapping blocks. `response` returns the frequency response for an array
    of frequencies; the impulse response must end within half of `size` samples."""
    half, length = size // 2, sound.shape[-1]
    gains = response(np.fft.rfftfreq(size, 1 / RATE))
    out = np.empty(sound.shape, np.float32)
    looped = np.pad(sound, ((0, 0), (half, size)), 'wrap')
    for start in range(0, length, half):
        block = np.fft.irfft(np.fft.rfft(looped[:, start + half // 2:start + half // 2 + size]) * gains, size)
        stop = min(half, length - start)
        out[:, start:start + stop] = block[:, half // 2:half // 2 + stop]
    return out


def mean_squares(sound, window):
    """The power in windows of `window` seconds, which overlap by three quarters."""
    sums = np.concatenate([[0], np.cumsum((sound.astype(float) ** 2).sum(0))])
    size = min(int(window * RATE), len(sums) - 2)
    return (sums[size::size // 4] - sums[:-size:size // 4]) / (window * RATE)


def loudness(sound):
    """Integrated loudness in LUFS of [left, right][sample], with absolute and relative gating."""
    blocks = mean_squares(apply_filter(sound, k_weighting), .4)
    loud = blocks[blocks > 10 ** -6.9309]
    return -.691 + 10 * np.log10(loud[loud > loud.mean() / 10].mean())


def reverb_impulse(seconds, rng):
    """The impulse response of a room, in stereo: noise whose high frequencies decay faster."""
    size = int(seconds * 1.2 * RATE)
    time = np.arange(size) / RATE
    noise = np.fft.rfft(rng.normal(size=(2, size)))
    freq, impulse = np.fft.rfftfreq(size, 1 / RATE), 0
    bands = (80, 250, .8), (250, 1000, 1), (1000, 2500, .9), (2500, 5000, .7), (5000, 11000, .5)
    for low, high, decay in bands:
        band = np.fft.irfft(noise * ((freq > low) & (freq < high)), size)
        impulse = impulse + band * np.exp(-6.9 * time / (seconds * decay)) * decay
    impulse *= np.clip((time - .012) / .03, 0, 1)
    return impulse / np.sqrt((impulse ** 2).sum(1, keepdims=True))


def reverberate(sound, seconds, rng):
    impulse = reverb_impulse(seconds, rng)
    size = 1 << int(np.ceil(np.log2(impulse.shape[1] * 4)))
    return apply_filter(sound, lambda freq: np.fft.rfft(np.pad(impulse, ((0, 0), (0, size - impulse.shape[1])))), size)


def mix_part(part, sound, length):
    """A part as a loop, with the volume, panning and brightness from its line in the score."""
    lead = int((LEAD_IN - .025) * RATE)  # the loop starts slightly before the first beat
    loop = sound[:, lead:lead + length]
    loop[:, :sound.shape[1] - lead - length] += sound[:, lead + length:]
    loop[:, -lead:] += sound[:, :lead]
    if 'voices' not in part.options:
        loop[1] = loop[0]  # a solo instrument is mono; panning and reverb place it
    vol, pan, far, bright = (part.option(name) for name in ('vol', 'pan', 'far', 'bright'))
    lowest = 25 if is_drum(part) else 440 * 2 ** ((min(note.key for note in part.notes) - 69) / 12)

    def response(freq):
        freq = np.maximum(freq, 1)
        high_shelf = 10 ** ((bright - 3 * far) / 20 * np.clip(np.log2(freq / 1500), 0, 2))
        return high_shelf / np.sqrt(1 + (lowest * .7 / freq) ** 6)  # and a high-pass below the lowest note
    loop = apply_filter(loop, response)
    power = mean_squares(apply_filter(loop, k_weighting), .1)
    loop *= 10 ** (vol / 20) / np.sqrt(np.percentile(power[power > power.max() * 1e-3], 90))  # rests don't count
    angle = (pan + 1) * np.pi / 4
    return loop * np.sqrt(2) * np.array([[np.cos(angle)], [np.sin(angle)]])


def equalise(sound):
    """Moves the spectrum towards TARGET_SPECTRUM, with bands wide enough to keep the timbre of the instruments."""
    size, centres = 16384, 50 * 2 ** (np.arange(25) / 3)
    spectrum = sum(np.abs(np.fft.rfft(sound[:, start:start + size] * np.hanning(size))) ** 2
                   for start in range(0, sound.shape[1] - size, size)).sum(0)
    freq = np.maximum(np.fft.rfftfreq(size, 1 / RATE), 1)
    bands = np.exp(-4 * np.log2(freq / centres[:, None]) ** 2)
    gains = np.zeros(25)

    def response(freq):
        return 10 ** (np.interp(np.log(np.maximum(freq, 1)), np.log(centres), gains) / 20)
    for _ in range(5):
        missing = TARGET_SPECTRUM - 10 * np.log10(bands @ (spectrum * response(freq) ** 2))
        gains = np.clip(gains + missing - missing[9:16].mean(), MIN_GAIN, MAX_GAINS)  # relative to 400 to 1600 Hz
    return apply_filter(sound, response)


def limit(sound):
    """A peak limiter with 5 ms look-ahead and 5 ms release."""
    step, reach = 32, 7
    peaks = np.abs(np.resize(sound, (len(sound), -(-sound.shape[1] // step) * step))).max(0).reshape(-1, step).max(1)
    needed = np.minimum(1, PEAK / np.pad(peaks, 2 * reach, 'wrap'))
    lowest = np.lib.stride_tricks.sliding_window_view(needed, 2 * reach + 1).min(1)
    window = np.hanning(2 * reach + 1)
    gain = np.convolve(lowest, window / window.sum(), 'valid')
    return sound * np.interp(np.arange(sound.shape[1]) / step - .5, np.arange(len(gain)), gain)


def master(sound):
    """Equalises the spectrum, balances left and right, and normalises the loudness."""
    sound = equalise(sound)
    sound = sound / np.sqrt((apply_filter(sound, k_weighting) ** 2).mean(1, keepdims=True))
    for _ in range(2):  # twice, because limiting reduces the loudness
        sound = limit(sound * 10 ** ((MUSIC_LOUDNESS - loudness(sound)) / 20))
    return sound


def render_parts(tune):
    """[(part, loop)]: the stems of a tune."""
    rng = random.Random(tune.name)
    length = int(tune.seconds * RATE)
    beat = length / RATE / tune.beats
    parts = [part for part in tune.parts.values() if part.notes]
    events = [event for channel, part in enumerate(parts) for event in perform(part, channel, tune.meter, beat, rng)]
    instruments = [part.instrument for part in parts]
    sounds = Synthesiser().play(instruments, events, length + int((LEAD_IN + TAIL) * RATE))
    return [(part, mix_part(part, sound, length)) for part, sound in zip(parts, sounds)]


def render(tune):
    """The finished loop: [left, right][sample]"""
    dry = wet = 0
    for part, loop in render_parts(tune):
        far, echo = part.option('far'), part.option('echo')
        dry = dry + loop * (1 - .4 * far)
        wet = wet + loop * (.25 + .75 * far)
        for repeat in range(1, 5 if echo else 0):  # ping-pong delay of three quarters of a beat
            delay = int(.75 * 60 / float(tune.settings['tempo']) * repeat * RATE)
            wet = wet + np.roll(loop[::(-1) ** repeat], delay, axis=1) * .7 * echo ** repeat
    seconds, amount = (float(value) for value in tune.settings['room'].split())
    dry = dry + amount * reverberate(wet, seconds, np.random.default_rng(len(tune.name)))
    return master(dry)
