"""Plays notes on the sampled instruments of a SoundFont, with humanised timing and velocities."""
import ctypes
from pathlib import Path

import numpy as np

RATE = 44100
SOUND_FONT = Path('/usr/share/sounds/sf3/MuseScore_General_Full.sf3')  # Debian: musescore-general-soundfont
LEAD_IN = 0.5  # seconds before the first beat: notes with a slow attack start early

# MIDI bank and program, attack in seconds, release in seconds (of a drum: its MIDI key), playing technique
INSTRUMENTS = {
    'celesta': (0, 8, 0, .5, 'pluck'), 'glockenspiel': (0, 9, 0, .6, 'pluck'), 'musicbox': (0, 10, 0, .7, 'pluck'),
    'vibraphone': (0, 11, 0, .6, 'pluck'), 'marimba': (0, 12, 0, .4, 'pluck'), 'tubular': (0, 14, 0, 2, 'pluck'),
    'dulcimer': (0, 15, 0, .4, 'pluck'), 'guitar': (0, 24, .005, .3, 'pluck'), 'harp': (0, 46, 0, .7, 'pluck'),
    'steelguitar': (0, 25, .005, .4, 'pluck'), 'koto': (0, 107, 0, .4, 'pluck'), 'kalimba': (0, 108, 0, .4, 'pluck'),
    'pizzicato': (0, 45, .015, .2, 'pluck'),
    'bass': (0, 32, .01, .03, 'pluck'), 'timpani': (0, 47, 0, .8, 'pluck'), 'taiko': (0, 116, 0, 52, 'drum'),
    'flute': (0, 73, .03, 0, 'blow'), 'recorder': (0, 74, .015, 0, 'blow'), 'panflute': (0, 75, .03, 0, 'blow'),
    'whistle': (0, 78, .03, 0, 'blow'), 'ocarina': (0, 79, .02, 0, 'blow'), 'oboe': (0, 68, .02, 0, 'blow'),
    'clarinet': (0, 71, .02, 0, 'blow'), 'bassoon': (0, 70, .015, 0, 'blow'), 'horn': (0, 60, .05, .05, 'blow'),
    'trumpet': (0, 56, .01, 0, 'blow'), 'trombone': (0, 57, .04, 0, 'blow'), 'tuba': (0, 58, .025, 0, 'blow'),
    'violin': (0, 40, .07, 0, 'bow'), 'cello': (0, 42, .07, 0, 'bow'), 'strings': (0, 49, .18, .1, 'bow'),
    'quickstrings': (0, 48, .06, .05, 'bow'), 'tremolo': (0, 44, .06, .1, 'bow'), 'basses': (50, 48, .08, .05, 'bow'),
    'choir': (0, 52, .05, .1, 'bow'), 'voices': (0, 53, .03, .1, 'bow'), 'glass': (0, 92, .12, .3, 'bow'),
    'bigdrum': (128, 48, 0, 35, 'drum'), 'snare': (128, 48, 0, 38, 'drum'), 'cymbal': (128, 48, 0, 59, 'drum'),
    'surdo': (128, 0, 0, 87, 'drum'), 'conga': (128, 0, 0, 64, 'drum'), 'highconga': (128, 0, 0, 63, 'drum'),
    'slap': (128, 0, 0, 62, 'drum'), 'bongo': (128, 0, 0, 61, 'drum'), 'shaker': (128, 0, 0, 70, 'drum'),
    'cabasa': (128, 0, 0, 69, 'drum'), 'tambourine': (128, 0, 0, 54, 'drum'), 'triangle': (128, 0, 0, 81, 'drum'),
    'sleighbells': (128, 0, 0, 83, 'drum'), 'woodblock': (128, 0, 0, 77, 'drum'), 'claves': (128, 0, 0, 75, 'drum'),
    'belltree': (128, 0, 0, 84, 'drum'), 'stick': (128, 0, 0, 37, 'drum'),
}


class Synthesiser:
    """FluidSynth with 32 MIDI channels, each with its own stereo output. Use a new one for each sound: its state after
    playing would slightly change the next."""
    channels = 32

    def __init__(self):
        self.lib = lib = ctypes.CDLL('libfluidsynth.so.3')
        lib.new_fluid_settings.restype = lib.new_fluid_synth.restype = ctypes.c_void_p
        self.settings = settings = ctypes.c_void_p(lib.new_fluid_settings())
        lib.fluid_settings_setnum(settings, b'synth.sample-rate', ctypes.c_double(RATE))
        options = {'audio-channels': self.channels, 'audio-groups': self.channels, 'midi-channels': self.channels,
                   'polyphony': 500, 'reverb.active': 0, 'chorus.active': 0, 'dynamic-sample-loading': 1}
        for name, value in options.items():
            lib.fluid_settings_setint(settings, f'synth.{name}'.encode(), value)
        self.synth = ctypes.c_void_p(lib.new_fluid_synth(settings))
        self.font = lib.fluid_synth_sfload(self.synth, str(SOUND_FONT).encode(), 1)
        if self.font < 0:
            raise FileNotFoundError(f'{SOUND_FONT} is missing: install musescore-general-soundfont')

    def __del__(self):
        self.lib.delete_fluid_synth(self.synth)
        self.lib.delete_fluid_settings(self.settings)

    def play(self, instruments, events, length):
        """events: (sample, 'noteon', channel, key, velocity) and the like; returns [channel][left, right][sample]"""
        for channel, name in enumerate(instruments):
            bank, program = INSTRUMENTS[name][:2]
            self.lib.fluid_synth_set_channel_type(self.synth, channel, int(bank == 128))
            self.lib.fluid_synth_program_select(self.synth, channel, self.font, bank, program)
        length = -(-length // 64) * 64  # whole blocks
        rows = len(instruments) * 2
        sound = np.zeros((rows + 1, length), np.float32)  # the last row is for all unused channels
        now = 0
        for time, action, *values in sorted(events) + [(length, None)]:
            time = min(int(time), length)
            if time > now:
                buffers = [sound[min(row, rows), now:].ctypes.data for row in range(self.channels * 2)]
                pointers = (ctypes.c_void_p * len(buffers))(*buffers)
                self.lib.fluid_synth_process(self.synth, time - now, 0, None, len(buffers), pointers)
                now = time
            if action:
                getattr(self.lib, 'fluid_synth_' + action)(self.synth, *values)
        return sound[:-1].reshape(-1, 2, length)


def is_drum(part):
    return INSTRUMENTS[part.instrument][4] == 'drum'


def tie(notes):
    """Joins repeated notes of consecutive chords."""
    tied = []
    for note in notes:
        same = next((old for old in tied[-8:]
                     if old.key == note.key and abs(old.start + old.length - note.start) < .01), None)
        if same and same.length < 8:
            same.length += note.length
        else:
            tied.append(note)
    return tied


def velocities(notes, meter, rng, deviation):
    """The MIDI velocity of each note: accents of the bar, the arch of the phrase, more for high notes, and a random
    deviation."""
    ends = [note.start + note.length for note in notes]
    breaks = [i for i in range(1, len(notes)) if notes[i].start - max(ends[max(0, i - 4):i]) > .2]
    middle = np.mean([note.key for note in notes])
    for first, after in zip([0] + breaks, breaks + [len(notes)]):
        for index, note in enumerate(notes[first:after]):
            beat = note.start % meter
            accent = 6 if beat < .01 else 2 if abs(beat - meter / 2) < .01 else 0 if beat % 1 < .01 else -5
            arch = 6 * np.sin(np.pi * (index + .5) / (after - first))
            ghost = 14 * (deviation > 3 and rng.random() < .07)  # occasional ghost notes of drums
            height = np.clip((note.key - middle) / 2, -5, 5)
            velocity = 74 + note.velocity + accent + arch + height + rng.gauss(0, deviation) - ghost
            yield int(np.clip(velocity, 12, 124))


def next_start(notes, index):
    """When the next note with the same key starts, in beats."""
    note = notes[index]
    return next((other.start for other in notes[index + 1:index + 40]
                 if other.key == note.key and other.start > note.start), 1e9)


def perform(part, channel, meter, beat, rng):
    """The events of a part for Synthesiser.play. `beat` is in seconds."""
    _, _, attack, release, technique = INSTRUMENTS[part.instrument]
    drum, chords = technique == 'drum', 'voices' in part.options
    notes = sorted(part.notes, key=lambda note: (note.start, note.key))
    if chords and technique == 'bow':
        notes = tie(notes)
    timing = 0  # random deviation from the beat, in seconds
    for index, (note, velocity) in enumerate(zip(notes, velocities(notes, meter, rng, 5 if drum else 3))):
        together = index and notes[index - 1].start == note.start
        if not together:
            timing = np.clip(rng.gauss(0, .004 if drum else .007), -.015, .015)
        start = LEAD_IN + note.start * beat + timing - attack
        length = note.length * beat * (.5 if note.staccato else 1)
        if drum or technique == 'pluck':
            length += .8 if drum else release
        else:
            legato = any(abs(other.start - note.start - note.length) < .01 for other in notes[index + 1:index + 9])
            length += attack + (.03 if legato and not note.staccato else -.06)
        # A note ends before the next one with the same key.
        length = max(.05, min(length, (next_start(notes, index) - note.start) * beat - .03))
        key = release if drum else note.key
        yield start * RATE, 'noteon', channel, key, velocity
        yield (start + length) * RATE - 1, 'noteoff', channel, key
        if technique in ('blow', 'bow') and not together:
            yield from add_expression(start, length, channel, chords)


def add_expression(start, length, channel, chords):
    """Long notes swell and fade (MIDI controller 11), and get a late vibrato (controller 1)."""
    steps, depth = 12 if length > .7 else 1, 10 if chords else 24
    for step in range(steps):
        time = (start + length * step / steps) * RATE
        expression = 118 - depth + depth * np.sin(np.pi * min(1, step / 10)) if steps > 1 else 106
        yield time, 'cc', channel, 11, int(expression)
        yield time, 'cc', channel, 1, 0 if chords else max(0, min(18, 5 * step - 10))
