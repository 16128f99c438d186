"""Icons: a base tells the kind, emblems tell the use, the colour tells the tier."""
from painter import STAMPS, Painter, marks
from sources import ART, drawings_of, lines
from svg import group, placed

SIZE = 128


def read_drawings():
    """word -> drawing. The data-line of a file is the ink of its shapes."""
    drawings = {}
    for path in sorted((ART / 'icons').glob('*.svg')):
        root = drawings_of(path)
        for drawing in root:
            assert drawing.get('id') not in drawings, f'{drawing.get("id")} is drawn twice'
            drawings[drawing.get('id')] = drawing
            for shape in drawing.iter():
                if root.get('data-line') and not shape.get('stroke-width') and 'line' not in marks(shape):
                    shape.set('stroke-width', root.get('data-line'))
    return drawings


DRAWINGS = read_drawings()
STAMPS.update(('i.' + word, drawing) for word, drawing in DRAWINGS.items())


def icon(recipe):
    """A recipe drawn around the middle of its canvas. word:colour gives an emblem a colour of its own; the base says
    where emblems sit, unless an emblem has a place of its own."""
    words = recipe.partition('|')[0].split()[1:]
    colours = {'base': 'slate', 'mark': 'cream', **dict(word.split('=') for word in words if '=' in word)}
    out, seat = [], ''
    for i, word in enumerate(word for word in words if '=' not in word):
        name, _, colour = word.partition(':')
        drawing = DRAWINGS[name]
        art = Painter(dict(colours, mark=colour) if colour else colours, small=True).draw(drawing)
        out.append(group(art, transform=drawing.get('data-place', seat)))
        seat = seat if i else drawing.get('data-emblem', '')
    return ''.join(out)


def skill(recipe):
    """The icon recipe of a skill from a line like '21001 matchbox': 21... strikes, 22... helps, 23... hinders, all
    others and those from 100 on belong to monsters."""
    words, _, shows = recipe.partition('|')
    number, *emblems = words.split()
    of_hero = 0 < int(number) % 1000 < 100
    base = {'21': 'red', '22': 'green', '23': 'blue'}.get(number[:2], 'dusk') if of_hero else 'dusk'
    return f'SkillIcon_{number} tile {" ".join(emblems)} base={base} | {shows.strip()}'


ICONS = {recipe.split()[0]: recipe for recipe in [*lines('icons/icons.txt'), *map(skill, lines('icons/skills.txt'))]}


def canvas(name):
    """How large the atlas holds an icon: 'px=256' in its recipe, else the usual size."""
    return next((int(word[3:]) for word in ICONS[name].split() if word.startswith('px=')), SIZE)


def mark(word, x, y, size, colour='cream'):
    """A drawing of the icons without a base."""
    return placed(icon(f'- {word}:{colour}'), x, y, size / SIZE)


def picture(name, x, y, size):
    return placed(icon(ICONS[name]), x, y, size / SIZE)
