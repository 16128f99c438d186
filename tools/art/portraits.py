"""Icons of figures: portraits for cards, cropped to the head or the body, and statues for the collection."""
from figures import FIGURES
from sources import lines
from svg import clipped, placed, rect

SIZE = 160
HERO_CROP = .46, 1.64, 222  # x and y of the feet in widths of the card, and that width in units of the drawing
BEAST_CROP = '4 -140 330'  # centre and width in the drawing, unless the body has a data-card


def portrait(figure):
    """Transparent around the figure: the game draws the frame of its rarity behind it."""
    feet_x, feet_y, width = HERO_CROP
    if not figure.is_hero:
        x, y, width = map(float, figure.parts['body'][0]['body'].get('data-card', BEAST_CROP).split())
        feet_x, feet_y = .5 - x / width, .5 - y / width
    inner = SIZE * .9
    edge = (SIZE - inner) / 2
    window = rect(edge + inner * .05, edge + inner * .05, inner * .9, inner * .9, inner * .19, None)
    transform = edge + inner * feet_x, edge + inner * feet_y, inner / width / figure.size
    return clipped(window, placed(figure.drawing(), *transform))


def portraits():
    """Yields (name, size, drawing)."""
    for figure in FIGURES.values():
        yield f'Icon_{figure.model}', SIZE, portrait(figure)
    for line in lines('figures/figurines.txt'):
        name, hero, material = line.split()
        yield name, 128, placed(FIGURES[hero].figurine(material), 64, 112, .215)
