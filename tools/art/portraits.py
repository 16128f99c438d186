"""Figures as icons: what a card shows of them, and the figurines."""
from figures import FIGURES
from sources import lines
from svg import box, clipped, placed

SIZE = 160
FACE = .46, 1.64, 222  # of a hero: where the feet are, across and down, and how many units the card is wide
BEAST = '4 -140 330'  # middle and width of what a card shows, unless the body of the beast says otherwise


def portrait(figure):
    """The head of a hero, the whole of a pet or a monster; lies on the frame of its rarity."""
    across, down, wide = FACE
    if not figure.is_hero:
        x, y, wide = map(float, figure.parts['body'][0]['body'].get('data-card', BEAST).split())
        across, down = .5 - x / wide, .5 - y / wide
    inner = SIZE * .9
    edge = (SIZE - inner) / 2
    window = box(edge + inner * .05, edge + inner * .05, inner * .9, inner * .9, inner * .19, None)
    place = edge + inner * across, edge + inner * down, inner / wide / figure.size
    return clipped(window, placed(figure.drawing(), *place))


def portraits():
    """(name, size, drawing)"""
    for figure in FIGURES.values():
        yield f'Icon_{figure.model}', SIZE, portrait(figure)
    for line in lines('figures/figurines.txt'):
        name, hero, material = line.split()
        yield name, 128, placed(FIGURES[hero].figurine(material), 64, 112, .215)
