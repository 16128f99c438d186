"""Shades flat drawings: gives outlines a fill by their colour role, ink lines, shadow, ambient light and rim light.

The SVG class of a shape is its colour role and how to draw it: 'cloth' is shaded, 'cloth flat' a plain fill, 'cloth in'
is a detail clipped to the shape before it, 'cloth line' is a stroke, 'line' an ink stroke, 'flame flat fade' a glow in
the air. '-lo' and '-hi' after a role are its shade and its highlight.
"""
from colours import COLOURS, GLOWS, INK, lit, shaded
from svg import clipped, define, group, linear_gradient, placed, radial_gradient, tag

GEOMETRY = {'path': ['d'], 'circle': ['cx', 'cy', 'r'], 'ellipse': ['cx', 'cy', 'rx', 'ry'],
            'rect': ['x', 'y', 'width', 'height', 'rx', 'ry']}
OUTLINE, DETAIL = 6.5, 4.5

USER_SPACE = {'gradientUnits': 'userSpaceOnUse'}

# Lantern light always comes from the front and the lower right, moonlight from behind and the upper left.
LINE = linear_gradient((.45, '#1f1638'), (1, '#6a2b3c'), x1=0, y1=.8, x2=1, y2=.3)
RIM = linear_gradient((0, '#a9c4ff', .6), (.3, '#a9c4ff', 0), (.62, '#ffdc8c', 0), (1, '#ffe9b0', .95), x2=1, y2=0)
WARM = radial_gradient((0, '#ff9a3c', .3), (1, '#ff9a3c', 0), cx=120, cy=-90, r=230, **USER_SPACE)
COOL = linear_gradient((0, '#3a3f9a', .13), (1, '#3a3f9a', 0), x1=-130, y1=-330, x2=30, y2=-210, **USER_SPACE)

SYMBOLS = {}  # id -> drawing that others embed with <use href="#id"/>


def classes(shape):
    return shape.get('class', '').split()


def restyled(shape, **style):
    """The geometry of an element with other presentation attributes."""
    return tag(shape.tag, **{key: shape.get(key) for key in GEOMETRY[shape.tag]}, **style)


class Painter:
    """Draws with a palette, colour role -> colour. A material replaces all of them by one colour."""

    def __init__(self, colours, small=False, material=None):
        self.colours, self.small, self.material = colours, small, material
        self.shadow = ''

    def colour(self, role):
        if self.material and role not in ('ink', 'white'):
            return self.material
        return self.colours.get(role, role)

    def fill(self, name):
        """The colour of a role such as 'cloth' or 'cloth-lo', or a gradient from top to bottom for 'a>b'."""
        role, *levels = name.split('-')
        colours = [COLOURS[colour] for colour in self.colour(role).split('>')]
        for level in levels:
            colours = [{'lo': shaded, 'hi': lit}[level](colour) for colour in colours]
        return colours[0] if len(colours) == 1 else linear_gradient((.3, colours[0]), (.95, colours[1]))

    def aura_fill(self, role):
        """A glow that is brightest behind the head and ends at the edge of the canvas."""
        colour = self.fill(role)
        return radial_gradient((.2, colour, .9), (1, colour, 0), cx=4, cy=-250, r=310, **USER_SPACE)

    def draw(self, drawing, flat=False):
        out, shapes = [], list(drawing)
        while shapes:
            shape = shapes.pop(0)
            names = classes(shape)
            kept = {key: shape.get(key) for key in ('transform', 'opacity')}
            width = float(shape.get('stroke-width', 0))
            if shape.tag == 'g':
                out.append(group(self.draw(shape, flat), **kept))
            elif shape.tag == 'use' and shape.get('href'):
                out.append(group(self.draw(SYMBOLS[shape.get('href')[1:]], flat), **kept))
            elif shape.tag == 'use':
                out.append(self.shadow)
            elif 'line' in names:
                colour = INK if names[0] == 'line' else self.fill(names[0])
                out.append(restyled(shape, fill='none', stroke=colour, stroke_width=width or DETAIL, **kept))
            elif 'flat' in names or flat:
                fill = self.aura_fill(names[0]) if 'fade' in names else self.fill(names[0])
                out.append(restyled(shape, fill=fill, **kept))
            else:
                details = []
                while shapes and 'in' in classes(shapes[0]):
                    details.append(shapes.pop(0))
                out.append(group(self.shade(shape, names[0], width or OUTLINE, self.draw(details, True)), **kept))
        return ''.join(out)

    def shade(self, shape, role, width, details):
        """Layers of a shaded shape: heavy line on the dark side, shadow, fill, details, warm and cool light, rim light,
        line."""
        name = define(restyled(shape))

        def same(**paint):
            return tag('use', href=f'#{name}', **paint)
        depth = 2 * (width - 2) if self.small else 9  # the finer the line, the smaller the shade and the rim light
        colour = self.colour(role)
        if colour in GLOWS:
            heart, middle, edge = GLOWS[colour]
            fill = same(fill=radial_gradient((0, heart), (.45, middle), (1, edge), cx=.54, cy=.52, r=.62)) + details
        else:
            fill = (same(fill=self.fill(role), transform=f'translate({depth:g} {-.78 * depth:g})') + details
                    + same(fill=WARM) + same(fill=COOL))
        return (same(fill=INK, stroke=INK, stroke_width=width, transform='translate(-1.6 1.8)')
                + same(fill=self.fill(role + '-lo'))
                + clipped(same(), fill + same(fill='none', stroke=RIM, stroke_width=width + depth))
                + same(fill='none', stroke=LINE, stroke_width=width * .85))

    def cast_shadow(self, drawings):
        """Sets the shadow that <use class="in"/> draws in the drawings below these."""
        shapes = [shape for drawing in drawings for shape in drawing
                  if classes(shape) and not {'line', 'in', 'flat'} & set(classes(shape))]
        self.shadow = placed(''.join(map(restyled, shapes)), -4, 11, fill=self.fill('skin-lo'))
