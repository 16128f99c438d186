"""Parses text scores into notes, timed in beats. README.md explains the notation."""
import itertools
import re
from dataclasses import dataclass, field

LETTERS = {'c': 0, 'd': 2, 'e': 4, 'f': 5, 'g': 7, 'a': 9, 'b': 11}
MODES = {
    'major': (0, 2, 4, 5, 7, 9, 11), 'minor': (0, 2, 3, 5, 7, 8, 10), 'dorian': (0, 2, 3, 5, 7, 9, 10),
    'lydian': (0, 2, 4, 6, 7, 9, 11), 'mixolydian': (0, 2, 4, 5, 7, 9, 10), 'phrygian': (0, 1, 3, 5, 7, 8, 10),
}
CHORDS = {  # semitones above the root
    '': (0, 4, 7), 'm': (0, 3, 7), '5': (0, 7), 'sus4': (0, 5, 7), 'sus2': (0, 2, 7), 'dim': (0, 3, 6),
    'aug': (0, 4, 8),
    '6': (0, 4, 7, 9), 'm6': (0, 3, 7, 9), '7': (0, 4, 7, 10), 'm7': (0, 3, 7, 10), 'maj7': (0, 4, 7, 11),
    'm7b5': (0, 3, 6, 10), 'dim7': (0, 3, 6, 9), '7sus4': (0, 5, 7, 10),
    'add9': (0, 4, 7, 14), 'madd9': (0, 3, 7, 14), 'm9': (0, 3, 7, 10, 14), 'maj9': (0, 4, 7, 11, 14),
    '7b9': (0, 4, 7, 10, 13),
}
DEGREE_OF_TONE = {1: 1, 2: 1, 3: 2, 4: 2, 5: 3, 6: 4, 7: 4, 8: 4, 9: 5, 10: 6, 11: 6, 13: 1, 14: 1}


@dataclass
class Note:
    start: float  # in beats from the beginning of the tune
    length: float
    key: int  # MIDI note number
    velocity: float = 0  # MIDI velocity, relative to the usual one
    staccato: bool = False


@dataclass
class Part:
    name: str
    instrument: str
    options: dict
    notes: list = field(default_factory=list)
    octave: str = '4'  # the last one written; notes without octave use it
    voicing: tuple = None  # keys of the last chord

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
    def __init__(self, text, scale, transposition=0):
        root, kind, bass = re.fullmatch(r'([A-G][#b]?)([^/]*)(?:/([A-G][#b]?))?', text).groups()
        self.text, self.root = text, (pitch_class(root) + transposition) % 12
        self.bass = (pitch_class(bass) + transposition) % 12 if bass else self.root
        self.tones = CHORDS[kind]
        self.pitch_classes = {(self.root + tone) % 12 for tone in self.tones}
        # The chord scale, in semitones above the root: the scale of the key, altered by the tones of the chord.
        # A root outside that scale has the major scale.
        degrees = sorted((note + transposition - self.root) % 12 for note in scale)
        self.scale = degrees if degrees[0] == 0 else list(MODES['major'])
        for tone in self.tones[1:]:
            self.scale[2 if 'sus4' in kind and tone == 5 else DEGREE_OF_TONE[tone]] = tone % 12

    def find_degree(self, number, low):
        """The key of the n-th degree of the chord scale, with the root in the octave that begins at `low`."""
        octave, degree = divmod(number - 1, 7)
        start = self.bass if number == 1 else self.root
        return low + (start - low) % 12 + self.scale[degree] + 12 * octave

    def find_voicing(self, count, low, high, last):
        """The best voicing with `count` keys. Voice leading: voices move as little as possible from the last chord."""
        def cost(keys):
            gaps = [b - a for a, b in zip(keys, keys[1:])]
            missing = len(self.pitch_classes - {self.bass} - {key % 12 for key in keys})
            if last:
                moves = sum(abs(a - b) for a, b in zip(keys, last))
            else:
                moves = abs(sum(keys) / count - (low + high) / 2) * 3
            return moves + 9 * missing + sum(12 * (gap < 2) + 3 * (gap == 2) + 2 * max(0, gap - 8) for gap in gaps)
        keys = [key for key in range(low, high + 1) if key % 12 in self.pitch_classes]
        return min(itertools.combinations(keys, count), key=cost)


def pitch_class(name):
    return (LETTERS[name[0].lower()] + name[1:].count('#') - name[1:].count('b')) % 12


def key_number(name):
    """'f#4' -> 66"""
    return pitch_class(name.rstrip('0123456789')) + 12 * int(name[-1]) + 12


def chord_at(chords, beat):
    return next(chord for start, length, chord in chords if start <= beat + 1e-6 < start + length)


def subdivide(text, start, length):
    """Yields (token, start, length). The tokens of a bar are equally long, and so is a group in [ ]."""
    tokens, depth = [], 0
    for word in re.findall(r'\[|\]|[^\s\[\]]+', text):
        if depth and not (word == ']' and depth == 1):
            tokens[-1] += ' ' + word
        elif word != ']':
            tokens.append(word)
        depth += (word == '[') - (word == ']')
    for number, token in enumerate(tokens):
        time = start + length * number / len(tokens), length / len(tokens)
        yield from subdivide(token[1:], *time) if token[0] == '[' else [(token, *time)]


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
            own_lines = set()  # written for this section, not taken over
        elif '|' in line:
            name, *bars = (bar.strip() for bar in line.strip().rstrip('|').split('|'))
            section[name] = section[name] + bars if name in own_lines else bars
            own_lines.add(name)
        elif word in parts:  # "horn = song": plays along
            section[word] = section[rest.strip(' =')]
        elif word:  # "tempo 98, meter 4, key G major"
            settings |= dict(item.strip().split(' ', 1) for item in line.split(','))
    unknown = {line for section in sections.values() for line in section} - set(parts) - {'chords', 'options'}
    if unknown:
        raise ValueError(f'{path.name}: no such part: {", ".join(unknown)}')
    return arrange(path.stem, settings, parts, sections)


def arrange(name, settings, parts, sections):
    """Joins the sections in the order of `form`."""
    tune = Tune(name, settings, parts, [], 0)
    tonic, mode = settings['key'].split()
    scale = [(pitch_class(tonic) + step) % 12 for step in MODES[mode]]
    for title in settings['form'].split():
        append_section(tune, sections[title], scale)
    return tune


def append_section(tune, section, scale):
    first_bar, bars, meter = tune.bars, len(section['chords']), tune.meter
    transposition = int(section['options'].get('up', 0))
    chords = [(start, length, Chord(token, scale, transposition)) for number, text in enumerate(section['chords'])
              for token, start, length in subdivide(text, (first_bar + number) * meter, meter)]
    loud = [float(value) for value in section['options'].get('loud', '0').split('>')]  # at the beginning and the end
    for part in tune.parts.values():
        lines = section.get(part.name, ['.'])
        first_note = len(part.notes)
        for number in range(bars):
            append_bar(part, lines[number % len(lines)], (first_bar + number) * meter, meter, chords, transposition)
        for note in part.notes[first_note:]:
            t = (note.start / meter - first_bar) / bars
            note.velocity += loud[0] + (loud[-1] - loud[0]) * t
    tune.chords += chords
    tune.bars += bars


def append_bar(part, text, start, length, chords, transposition):
    for token, start, length in subdivide(text, start, length):
        if token == '-':
            hold(part, start, length)
        elif token != '.':
            velocity, staccato = 12 * token.count('!') - 12 * token.count('?'), "'" in token
            for pitch in re.sub("[!?']", '', token).split('+'):
                velocity += {'X': 14, 'o': -20}.get(pitch, 0)
                keys = find_keys(part, pitch, chord_at(chords, start), transposition)
                part.notes += [Note(start, length, key, velocity, staccato) for key in keys]


def hold(part, start, length):
    """Lengthens the notes that end at `start`."""
    for note in part.notes[::-1]:
        if abs(note.start + note.length - start) > 1e-6:
            break
        note.length += length


def find_keys(part, pitch, chord, transposition):
    low, high = (key_number(name) for name in part.options.get('range', 'c4-c6').split('-'))
    if pitch in ('x', 'X', 'o'):  # a drum, or the whole chord
        if 'voices' not in part.options:
            return [0]
        part.voicing = chord.find_voicing(int(part.options['voices']), low, high, part.voicing)
        return part.voicing
    note = re.fullmatch(r'([a-g][#b]?)(\d)?', pitch)
    if note:
        part.octave = note[2] or part.octave
        return [key_number(note[1] + part.octave) + transposition + 12 * int(part.option('octave'))]
    return [chord.find_degree(int(pitch.rstrip(',')), low) - 12 * pitch.count(',')]  # a comma is an octave down
