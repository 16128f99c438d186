"""The band: plays notes on sampled instruments, the way that people would."""
import ctypes
from pathlib import Path

import numpy as np

RATE = 44100
FONT = Path('/usr/share/sounds/sf3/MuseScore_General_Full.sf3')  # Debian: musescore-general-soundfont
LEAD_IN = 0.5  # seconds that are played before the first beat: slow instruments start early

# bank, program, seconds until the tone speaks, seconds it rings on (of a drum: its key), touch
BAND = {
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


class Players:
    """A synthesiser with 32 seats, each with its own pair of outputs. It plays once: traces of what it played before
    would make the same score sound a little different."""
    seats = 32

    def __init__(self):
        self.lib = lib = ctypes.CDLL('libfluidsynth.so.3')
        lib.new_fluid_settings.restype = lib.new_fluid_synth.restype = ctypes.c_void_p
        self.settings = settings = ctypes.c_void_p(lib.new_fluid_settings())
        lib.fluid_settings_setnum(settings, b'synth.sample-rate', ctypes.c_double(RATE))
        numbers = {'audio-channels': self.seats, 'audio-groups': self.seats, 'midi-channels': self.seats,
                   'polyphony': 500, 'reverb.active': 0, 'chorus.active': 0, 'dynamic-sample-loading': 1}
        for name, value in numbers.items():
            lib.fluid_settings_setint(settings, f'synth.{name}'.encode(), value)
        self.synth = ctypes.c_void_p(lib.new_fluid_synth(settings))
        self.font = lib.fluid_synth_sfload(self.synth, str(FONT).encode(), 1)
        if self.font < 0:
            raise FileNotFoundError(f'{FONT} is missing: install musescore-general-soundfont')

    def __del__(self):
        self.lib.delete_fluid_synth(self.synth)
        self.lib.delete_fluid_settings(self.settings)

    def play(self, instruments, events, length):
        """events: (sample, 'noteon', seat, key, force) and the like; returns [seat][left, right][sample]"""
        for seat, name in enumerate(instruments):
            bank, program = BAND[name][:2]
            self.lib.fluid_synth_set_channel_type(self.synth, seat, int(bank == 128))
            self.lib.fluid_synth_program_select(self.synth, seat, self.font, bank, program)
        length = -(-length // 64) * 64  # whole blocks
        rows = len(instruments) * 2
        sound = np.zeros((rows + 1, length), np.float32)  # the last row takes the empty seats
        now = 0
        for moment, action, *values in sorted(events) + [(length, None)]:
            moment = min(int(moment), length)
            if moment > now:
                outs = [sound[min(row, rows), now:].ctypes.data for row in range(self.seats * 2)]
                pointers = (ctypes.c_void_p * len(outs))(*outs)
                self.lib.fluid_synth_process(self.synth, moment - now, 0, None, len(outs), pointers)
                now = moment
            if action:
                getattr(self.lib, 'fluid_synth_' + action)(self.synth, *values)
        return sound[:-1].reshape(-1, 2, length)


def is_drum(part):
    return BAND[part.instrument][4] == 'drum'


def tie(notes):
    """Voices of a chord that stay where they are are not struck again."""
    held = []
    for note in notes:
        same = next((old for old in held[-8:]
                     if old.key == note.key and abs(old.start + old.length - note.start) < .01), None)
        if same and same.length < 8:
            same.length += note.length
        else:
            held.append(note)
    return held


def velocities(notes, meter, dice, loose):
    """How hard each note is played: accents of the bar, the arch of a phrase, higher is louder, and a human hand."""
    ends = [note.start + note.length for note in notes]
    breaks = [i for i in range(1, len(notes)) if notes[i].start - max(ends[max(0, i - 4):i]) > .2]
    middle = np.mean([note.key for note in notes])
    for first, after in zip([0] + breaks, breaks + [len(notes)]):
        for index, note in enumerate(notes[first:after]):
            place = note.start % meter
            accent = 6 if place < .01 else 2 if abs(place - meter / 2) < .01 else 0 if place % 1 < .01 else -5
            arch = 6 * np.sin(np.pi * (index + .5) / (after - first))
            brushed = 14 * (loose > 3 and dice.random() < .07)  # now and then a drummer only touches the skin
            height = np.clip((note.key - middle) / 2, -5, 5)
            force = 74 + note.force + accent + arch + height + dice.gauss(0, loose) - brushed
            yield int(np.clip(force, 12, 124))


def next_stroke(notes, index):
    """When the key of this note is struck again, in beats."""
    note = notes[index]
    return next((other.start for other in notes[index + 1:index + 40]
                 if other.key == note.key and other.start > note.start), 1e9)


def perform(part, seat, meter, beat, dice):
    """What a player makes of the notes: (sample, action, seat, ...). `beat` is in seconds."""
    _, _, lag, ring, touch = BAND[part.instrument]
    drum, chords = touch == 'drum', 'voices' in part.options
    notes = sorted(part.notes, key=lambda note: (note.start, note.key))
    if chords and touch == 'bow':
        notes = tie(notes)
    hand = 0  # how far it is off the beat
    for index, (note, force) in enumerate(zip(notes, velocities(notes, meter, dice, 5 if drum else 3))):
        together = index and notes[index - 1].start == note.start
        if not together:
            hand = np.clip(dice.gauss(0, .004 if drum else .007), -.015, .015)
        start = LEAD_IN + note.start * beat + hand - lag
        length = note.length * beat * (.5 if note.short else 1)
        if drum or touch == 'pluck':
            length += .8 if drum else ring
        else:  # tones that follow each other are joined
            joined = any(abs(other.start - note.start - note.length) < .01 for other in notes[index + 1:index + 9])
            length += lag + (.03 if joined and not note.short else -.06)
        # A key is let go before it is struck again.
        length = max(.05, min(length, (next_stroke(notes, index) - note.start) * beat - .03))
        key = ring if drum else note.key
        yield start * RATE, 'noteon', seat, key, force
        yield (start + length) * RATE - 1, 'noteoff', seat, key
        if touch in ('blow', 'bow') and not together:
            yield from shape_tone(start, length, seat, chords)


def shape_tone(start, length, seat, chords):
    """Long tones swell and fade, and tremble late."""
    steps, depth = 12 if length > .7 else 1, 10 if chords else 24
    for step in range(steps):
        moment = (start + length * step / steps) * RATE
        swell = 118 - depth + depth * np.sin(np.pi * min(1, step / 10)) if steps > 1 else 106
        yield moment, 'cc', seat, 11, int(swell)
        yield moment, 'cc', seat, 1, 0 if chords else max(0, min(18, 5 * step - 10))
