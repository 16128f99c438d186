"""Reads a tune: a text score goes in, notes in beats come out. README.md explains the notation."""
import itertools
import re
from dataclasses import dataclass, field

LETTERS = {'c': 0, 'd': 2, 'e': 4, 'f': 5, 'g': 7, 'a': 9, 'b': 11}
MODES = {
    'major': (0, 2, 4, 5, 7, 9, 11), 'minor': (0, 2, 3, 5, 7, 8, 10), 'dorian': (0, 2, 3, 5, 7, 9, 10),
    'lydian': (0, 2, 4, 6, 7, 9, 11), 'mixolydian': (0, 2, 4, 5, 7, 9, 10), 'phrygian': (0, 1, 3, 5, 7, 8, 10),
}
CHORDS = {  # half steps above the root
    '': (0, 4, 7), 'm': (0, 3, 7), '5': (0, 7), 'sus4': (0, 5, 7), 'sus2': (0, 2, 7), 'dim': (0, 3, 6),
    'aug': (0, 4, 8),
    '6': (0, 4, 7, 9), 'm6': (0, 3, 7, 9), '7': (0, 4, 7, 10), 'm7': (0, 3, 7, 10), 'maj7': (0, 4, 7, 11),
    'm7b5': (0, 3, 6, 10), 'dim7': (0, 3, 6, 9), '7sus4': (0, 5, 7, 10),
    'add9': (0, 4, 7, 14), 'madd9': (0, 3, 7, 14), 'm9': (0, 3, 7, 10, 14), 'maj9': (0, 4, 7, 11, 14),
    '7b9': (0, 4, 7, 10, 13),
}
STEP_OF_TONE = {1: 1, 2: 1, 3: 2, 4: 2, 5: 3, 6: 4, 7: 4, 8: 4, 9: 5, 10: 6, 11: 6, 13: 1, 14: 1}


@dataclass
class Note:
    start: float  # in beats from the beginning of the tune
    length: float
    key: int  # MIDI number
    force: float = 0  # louder or softer than the part plays
    short: bool = False


@dataclass
class Part:
    name: str
    instrument: str
    options: dict
    notes: list = field(default_factory=list)
    octave: str = '4'  # of the last note that named one
    voicing: tuple = None  # of the last chord

    def option(self, name):
        return float(self.options.get(name, 0))


@dataclass
class Tune:
    name: str
    settings: dict
    parts: dict
    chords: list  # (start, length, Chord)
    bars: int

    @property
    def meter(self):
        return int(self.settings['meter'])

    @property
    def beats(self):
        return self.bars * self.meter

    @property
    def seconds(self):
        return self.beats * 60 / float(self.settings['tempo'])


class Chord:
    def __init__(self, text, scale, up=0):
        root, kind, bass = re.fullmatch(r'([A-G][#b]?)([^/]*)(?:/([A-G][#b]?))?', text).groups()
        self.text, self.root = text, (pitch_class(root) + up) % 12
        self.bass = (pitch_class(bass) + up) % 12 if bass else self.root
        self.tones = CHORDS[kind]
        self.classes = {(self.root + tone) % 12 for tone in self.tones}
        # The key's own scale, seen from the root, bent to the tones that the chord names.
        steps = sorted((note + up - self.root) % 12 for note in scale)
        self.steps = [0] + (steps + [2, 4, 5, 7, 9, 11])[1:7]
        for tone in self.tones[1:]:
            self.steps[2 if kind == 'sus4' and tone == 5 else STEP_OF_TONE[tone]] = tone % 12

    def degree(self, number, low):
        """The key of the n-th step above the root, with the root in the octave that begins at `low`."""
        octave, step = divmod(number - 1, 7)
        start = self.bass if number == 1 else self.root
        return low + (start - low) % 12 + self.steps[step] + 12 * octave

    def voicing(self, count, low, high, last):
        """The closest spread of the chord to the voices that sounded last."""
        def cost(keys):
            gaps = [b - a for a, b in zip(keys, keys[1:])]
            missing = len(self.classes - {self.bass} - {key % 12 for key in keys})
            if last:
                moves = sum(abs(a - b) for a, b in zip(keys, last))
            else:
                moves = abs(sum(keys) / count - (low + high) / 2) * 3
            return moves + 9 * missing + sum(12 * (gap < 2) + 3 * (gap == 2) + 2 * max(0, gap - 8) for gap in gaps)
        keys = [key for key in range(low, high + 1) if key % 12 in self.classes]
        return min(itertools.combinations(keys, count), key=cost)


def pitch_class(name):
    return (LETTERS[name[0].lower()] + name[1:].count('#') - name[1:].count('b')) % 12


def key_number(name):
    """'f#4' -> 66"""
    return pitch_class(name.rstrip('0123456789')) + 12 * int(name[-1]) + 12


def chord_at(chords, beat):
    return next(chord for start, length, chord in chords if start <= beat + 1e-6 < start + length)


def cells(text, start, length):
    """A bar is shared out evenly among its signs; a group in [ ] shares the place of one sign."""
    signs, depth = [], 0
    for word in re.findall(r'\[|\]|[^\s\[\]]+', text):
        if depth and not (word == ']' and depth == 1):
            signs[-1] += ' ' + word
        elif word != ']':
            signs.append(word)
        depth += (word == '[') - (word == ']')
    for number, sign in enumerate(signs):
        place = start + length * number / len(signs), length / len(signs)
        yield from cells(sign[1:], *place) if sign[0] == '[' else [(sign, *place)]


def read(path):
    settings, parts, sections = {}, {}, {}
    for line in path.read_text(encoding='utf-8').splitlines():
        line = line.split('//')[0].rstrip()
        word, _, rest = line.partition(' ')
        if word == 'part':
            name, instrument, *options = rest.split()
            parts[name] = Part(name, instrument, dict(option.split('=') for option in options))
        elif word == '=':  # "= B like A loud=3"
            name, *rest = rest.split()
            old = sections[rest[1]] if rest[:1] == ['like'] else {}
            section = sections[name] = {key: list(bars) for key, bars in old.items()}
            section['options'] = dict(option.split('=') for option in rest if '=' in option)
            fresh = set()
        elif '|' in line:
            name, *bars = (piece.strip() for piece in line.strip().rstrip('|').split('|'))
            section[name] = section[name] + bars if name in fresh else bars
            fresh.add(name)
        elif word in parts:  # "horn = song": plays along
            section[word] = section[rest.strip(' =')]
        elif word:  # "tempo 98, meter 4, key G major"
            settings |= dict(item.strip().split(' ', 1) for item in line.split(','))
    unknown = {line for section in sections.values() for line in section} - set(parts) - {'chords', 'options'}
    if unknown:
        raise ValueError(f'{path.name}: no such part: {", ".join(unknown)}')
    return perform_form(path.stem, settings, parts, sections)


def perform_form(name, settings, parts, sections):
    tune = Tune(name, settings, parts, [], 0)
    tonic, mode = settings['key'].split()
    scale = [(pitch_class(tonic) + step) % 12 for step in MODES[mode]]
    for title in settings['form'].split():
        perform_section(tune, sections[title], scale)
    return tune


def perform_section(tune, section, scale):
    first_bar, bars, meter = tune.bars, len(section['chords']), tune.meter
    up = int(section['options'].get('up', 0))
    chords = [(start, length, Chord(sign, scale, up)) for number, text in enumerate(section['chords'])
              for sign, start, length in cells(text, (first_bar + number) * meter, meter)]
    loud = [float(value) for value in section['options'].get('loud', '0').split('>')]
    for part in tune.parts.values():
        lines = section.get(part.name, ['.'])
        first_note = len(part.notes)
        for number in range(bars):
            write_bar(part, lines[number % len(lines)], (first_bar + number) * meter, meter, chords, up)
        for note in part.notes[first_note:]:
            share = (note.start / meter - first_bar) / bars
            note.force += loud[0] + (loud[-1] - loud[0]) * share
    tune.chords += chords
    tune.bars += bars


def write_bar(part, text, start, length, chords, up):
    for sign, start, length in cells(text, start, length):
        if sign == '-':
            hold(part, start, length)
        elif sign != '.':
            force, short = 12 * sign.count('!') - 12 * sign.count('?'), "'" in sign
            for piece in re.sub("[!?']", '', sign).split('+'):
                force += {'X': 14, 'o': -20}.get(piece, 0)
                keys = find_keys(part, piece, chord_at(chords, start), up)
                part.notes += [Note(start, length, key, force, short) for key in keys]


def hold(part, start, length):
    """What sounds at this moment goes on."""
    for note in part.notes[::-1]:
        if abs(note.start + note.length - start) > 1e-6:
            break
        note.length += length


def find_keys(part, piece, chord, up):
    low, high = (key_number(name) for name in part.options.get('range', 'c4-c6').split('-'))
    if piece in ('x', 'X', 'o'):  # a drum, or the whole chord
        if 'voices' not in part.options:
            return [0]
        part.voicing = chord.voicing(int(part.options['voices']), low, high, part.voicing)
        return part.voicing
    named = re.fullmatch(r'([a-g][#b]?)(\d)?', piece)
    if named:  # a note; its octave holds for those that follow
        part.octave = named[2] or part.octave
        return [key_number(named[1] + part.octave) + up + 12 * int(part.option('octave'))]
    return [chord.degree(int(piece.rstrip(',')), low) - 12 * piece.count(',')]  # a step; a comma is an octave down
