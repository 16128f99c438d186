"""Composes icons from a base that tells the kind, emblems that tell the use, and a colour that tells the tier."""
from painter import SYMBOLS, Painter, classes
from sources import ART, drawings_of, lines
from svg import group, placed

SIZE = 128


def read_drawings():
    """word -> drawing. The data-line of a file is the usual stroke width of its shapes."""
    drawings = {}
    for path in sorted((ART / 'icons').glob('*.svg')):
        root = drawings_of(path)
        for drawing in root:
            assert drawing.get('id') not in drawings, f'{drawing.get("id")} is drawn twice'
            drawings[drawing.get('id')] = drawing
            for shape in drawing.iter():
                if root.get('data-line') and not shape.get('stroke-width') and 'line' not in classes(shape):
                    shape.set('stroke-width', root.get('data-line'))
    return drawings


DRAWINGS = read_drawings()
SYMBOLS.update(('i.' + word, drawing) for word, drawing in DRAWINGS.items())


def icon(recipe):
    """Draws a recipe around 0, 0. word:colour gives an emblem its own colour. The data-emblem of the base is the
    transform of its emblems, unless an emblem has a data-place."""
    words = recipe.partition('|')[0].split()[1:]
    colours = {'base': 'slate', 'mark': 'cream', **dict(word.split('=') for word in words if '=' in word)}
    out, emblem_transform = [], ''
    for i, word in enumerate(word for word in words if '=' not in word):
        name, _, colour = word.partition(':')
        drawing = DRAWINGS[name]
        art = Painter(dict(colours, mark=colour) if colour else colours, small=True).draw(drawing)
        out.append(group(art, transform=drawing.get('data-place', emblem_transform)))
        emblem_transform = emblem_transform if i else drawing.get('data-emblem', '')
    return ''.join(out)


def skill(recipe):
    """Turns a line of skills.txt, such as '21001 matchbox', into an icon recipe. Ids begin with 21 for attacks, 22 for
    buffs and 23 for debuffs; all others, and those with a last part from 100 on, are skills of monsters."""
    words, _, shows = recipe.partition('|')
    number, *emblems = words.split()
    of_hero = 0 < int(number) % 1000 < 100
    base = {'21': 'red', '22': 'green', '23': 'blue'}.get(number[:2], 'dusk') if of_hero else 'dusk'
    return f'SkillIcon_{number} tile {" ".join(emblems)} base={base} | {shows.strip()}'


ICONS = {recipe.split()[0]: recipe for recipe in [*lines('icons/icons.txt'), *map(skill, lines('icons/skills.txt'))]}


def canvas_size(name):
    """'px=256' in the recipe sets the size of an icon in the atlas."""
    return next((int(word[3:]) for word in ICONS[name].split() if word.startswith('px=')), SIZE)


def emblem(word, x, y, size, colour='cream'):
    """An emblem without a base, as part of another drawing."""
    return placed(icon(f'- {word}:{colour}'), x, y, size / SIZE)
