"""The painter: takes drawn outlines with a colour role and adds ink, shade, washes and the light of lantern and moon.

The class of a shape says what it is: 'cloth' a lit shape, 'cloth flat' plain colour, 'cloth in' a detail inside the
shape before it, 'cloth line' a stroke, 'line' an ink stroke, 'flame flat fade' light in the air. '-lo' and '-hi' after
a role are its shade and its light.
"""
from colours import COLOURS, GLOWS, INK, lit, shaded
from svg import around, clipped, down, placed, share

GEOMETRY = {'path': ['d'], 'circle': ['cx', 'cy', 'r'], 'ellipse': ['cx', 'cy', 'rx', 'ry'],
            'rect': ['x', 'y', 'width', 'height', 'rx', 'ry']}
OUTLINE, DETAIL = 6.5, 4.5

# The light is always in front and low right, the moon behind and upper left.
LINE = down((.45, '#1f1638'), (1, '#6a2b3c'), ends='x1="0" y1=".8" x2="1" y2=".3"')
RIM = down((0, '#a9c4ff', .6), (.3, '#a9c4ff', 0), (.62, '#ffdc8c', 0), (1, '#ffe9b0', .95), ends='')
WARM = around((0, '#ff9a3c', .3), (1, '#ff9a3c', 0), shape='gradientUnits="userSpaceOnUse" cx="120" cy="-90" r="230"')
COOL = down((0, '#3a3f9a', .13), (1, '#3a3f9a', 0),
            ends='gradientUnits="userSpaceOnUse" x1="-130" y1="-330" x2="30" y2="-210"')

STAMPS = {}  # name -> group, for <use href="#name"/> in a drawing: another drawing once more


def outline(shape):
    """The bare shape of an element, to be continued with its paint."""
    return f'<{shape.tag} ' + ' '.join(f'{k}="{shape.get(k)}"' for k in GEOMETRY[shape.tag] if shape.get(k))


def marks(shape):
    return shape.get('class', '').split()


class Painter:
    """Draws in one set of colours: role -> colour. A material instead of them casts everything in one colour."""

    def __init__(self, colours, small=False, material=None):
        self.colours, self.small, self.material = colours, small, material
        self.shadow = ''

    def colour(self, role):
        if self.material and role not in ('ink', 'white'):
            return self.material
        return self.colours.get(role, role)

    def tone(self, name):
        """The paint of a role; 'a>b' in a recipe runs from top to tip."""
        role, *levels = name.split('-')
        colours = [COLOURS[c] for c in self.colour(role).split('>')]
        for level in levels:
            colours = [{'lo': shaded, 'hi': lit}[level](c) for c in colours]
        return colours[0] if len(colours) == 1 else down((.3, colours[0]), (.95, colours[1]))

    def fade(self, role):
        """Light in the air: full behind the head, nothing at the edge of the canvas."""
        colour = self.tone(role)
        return around((.2, colour, .9), (1, colour, 0), shape='gradientUnits="userSpaceOnUse" cx="4" cy="-250" r="310"')

    def draw(self, group, flat=False):
        out, shapes = [], list(group)
        while shapes:
            shape = shapes.pop(0)
            words = marks(shape)
            place = ''.join(f' {k}="{shape.get(k)}"' for k in ('transform', 'opacity') if shape.get(k))
            width = float(shape.get('stroke-width', 0))
            if shape.tag == 'g':
                out.append(f'<g{place}>{self.draw(shape, flat)}</g>')
            elif shape.tag == 'use' and shape.get('href'):
                out.append(f'<g{place}>{self.draw(STAMPS[shape.get("href")[1:]], flat)}</g>')
            elif shape.tag == 'use':
                out.append(self.shadow)
            elif 'line' in words:
                colour = INK if words[0] == 'line' else self.tone(words[0])
                out.append(f'{outline(shape)}{place} fill="none" stroke="{colour}" stroke-width="{width or DETAIL:g}"/>')
            elif 'flat' in words or flat:
                paint = self.fade(words[0]) if 'fade' in words else self.tone(words[0])
                out.append(f'{outline(shape)}{place} fill="{paint}"/>')
            else:
                inside = []
                while shapes and 'in' in marks(shapes[0]):
                    inside.append(shapes.pop(0))
                out.append(f'<g{place}>{self.solid(shape, words[0], width or OUTLINE, self.draw(inside, True))}</g>')
        return ''.join(out)

    def solid(self, shape, role, width, inside):
        """A lit shape: heavy line on the dark side, shade, colour, details, washes, rim light, line."""
        same = f'<use href="#{share(outline(shape) + "/>")}"'
        depth = 2 * (width - 2) if self.small else 9  # the finer the line, the smaller the shade and the rim light
        colour = self.colour(role)
        if colour in GLOWS:
            heart, middle, edge = GLOWS[colour]
            glow = around((0, heart), (.45, middle), (1, edge), shape='cx=".54" cy=".52" r=".62"')
            fill = f'{same} fill="{glow}"/>{inside}'
        else:
            fill = (f'{same} fill="{self.tone(role)}" transform="translate({depth:g} {-.78 * depth:g})"/>{inside}'
                    f'{same} fill="{WARM}"/>{same} fill="{COOL}"/>')
        return (f'{same} fill="{INK}" stroke="{INK}" stroke-width="{width:g}" transform="translate(-1.6 1.8)"/>'
                f'{same} fill="{self.tone(role + "-lo")}"/>'
                + clipped(same + '/>', f'{fill}{same} fill="none" stroke="{RIM}" stroke-width="{width + depth:g}"/>')
                + f'{same} fill="none" stroke="{LINE}" stroke-width="{width * .85:g}"/>')

    def cast(self, drawings):
        """From now on '<use class="in"/>' draws the shadow that these throw on what is below them."""
        shapes = [shape for group in drawings for shape in group
                  if marks(shape) and not {'line', 'in', 'flat'} & set(marks(shape))]
        dark = f'fill="{self.tone("skin-lo")}"'
        self.shadow = placed(''.join(outline(shape) + '/>' for shape in shapes), -4, 11, more=dark)
