"""The colour palette of the game's art, and its shades and highlights."""
from sources import lines

COLOURS = dict(line.split() for line in lines('colours.txt'))
INK = COLOURS['ink']

# Light sources: the colours of a radial gradient at its centre, in the middle and at the edge.
GLOWS = {
    'flame': ('#fffbe6', '#ffe08a', '#ff9d3a'),
    'moon': ('#ffffff', '#c9ecff', '#7fa8f0'),
    'venom': ('#fbffd8', '#d6f56a', '#6fbf4a'),
    'jade': ('#f4fff2', '#98ecc0', '#38a48c'),
    'blush': ('#fff2e4', '#ff9c80', '#dc4a62'),
}
for _name, _stops in GLOWS.items():
    COLOURS.update(zip((_name + '1', _name + '2', _name + '3'), _stops))


def rgb(colour):
    return [int(colour[i:i + 2], 16) for i in (1, 3, 5)]


def mix(a, b, t):
    """Linear interpolation from a (0) to b (1)."""
    return '#' + ''.join(f'{round(x + (y - x) * t):02x}' for x, y in zip(rgb(a), rgb(b)))


def shaded(colour):
    red, green, blue = rgb(colour)
    if red > 150 and red > blue + 20 and green > blue:  # skin, paper and wood: a rosy shade
        return mix(mix(colour, '#000000', .1), '#a0406a', .34)
    return mix(mix(colour, '#000000', .2), '#4b2f86', .36)


def lit(colour):
    return mix(colour, '#fff0c4', .5)
