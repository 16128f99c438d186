"""The painter: takes drawn outlines with a colour role and adds ink, shade, washes and the light of lantern and moon.

The class of a shape says what it is: 'cloth' a lit shape, 'cloth flat' plain colour, 'cloth in' a detail inside the
shape before it, 'cloth line' a stroke, 'line' an ink stroke, 'flame flat fade' light in the air. '-lo' and '-hi' after
a role are its shade and its light.
"""
from colours import COLOURS, GLOWS, INK, lit, shaded
from svg import clipped, glow, group, placed, share, slope, tag

GEOMETRY = {'path': ['d'], 'circle': ['cx', 'cy', 'r'], 'ellipse': ['cx', 'cy', 'rx', 'ry'],
            'rect': ['x', 'y', 'width', 'height', 'rx', 'ry']}
OUTLINE, DETAIL = 6.5, 4.5

# The light is always in front and low right, the moon behind and upper left.
PLAN = {'gradientUnits': 'userSpaceOnUse'}
LINE = slope((.45, '#1f1638'), (1, '#6a2b3c'), x1=0, y1=.8, x2=1, y2=.3)
RIM = slope((0, '#a9c4ff', .6), (.3, '#a9c4ff', 0), (.62, '#ffdc8c', 0), (1, '#ffe9b0', .95), x2=1, y2=0)
WARM = glow((0, '#ff9a3c', .3), (1, '#ff9a3c', 0), cx=120, cy=-90, r=230, **PLAN)
COOL = slope((0, '#3a3f9a', .13), (1, '#3a3f9a', 0), x1=-130, y1=-330, x2=30, y2=-210, **PLAN)

STAMPS = {}  # name -> drawing, for <use href="#name"/> in another one


def marks(shape):
    return shape.get('class', '').split()


def outline(shape, **paint):
    """The bare shape of an element, in another paint."""
    return tag(shape.tag, **{key: shape.get(key) for key in GEOMETRY[shape.tag]}, **paint)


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
        colours = [COLOURS[colour] for colour in self.colour(role).split('>')]
        for level in levels:
            colours = [{'lo': shaded, 'hi': lit}[level](colour) for colour in colours]
        return colours[0] if len(colours) == 1 else slope((.3, colours[0]), (.95, colours[1]))

    def fade(self, role):
        """Light in the air: full behind the head, nothing at the edge of the canvas."""
        colour = self.tone(role)
        return glow((.2, colour, .9), (1, colour, 0), cx=4, cy=-250, r=310, **PLAN)

    def draw(self, drawing, flat=False):
        out, shapes = [], list(drawing)
        while shapes:
            shape = shapes.pop(0)
            words = marks(shape)
            place = {key: shape.get(key) for key in ('transform', 'opacity')}
            width = float(shape.get('stroke-width', 0))
            if shape.tag == 'g':
                out.append(group(self.draw(shape, flat), **place))
            elif shape.tag == 'use' and shape.get('href'):
                out.append(group(self.draw(STAMPS[shape.get('href')[1:]], flat), **place))
            elif shape.tag == 'use':
                out.append(self.shadow)
            elif 'line' in words:
                colour = INK if words[0] == 'line' else self.tone(words[0])
                out.append(outline(shape, fill='none', stroke=colour, stroke_width=width or DETAIL, **place))
            elif 'flat' in words or flat:
                fill = self.fade(words[0]) if 'fade' in words else self.tone(words[0])
                out.append(outline(shape, fill=fill, **place))
            else:
                inside = []
                while shapes and 'in' in marks(shapes[0]):
                    inside.append(shapes.pop(0))
                out.append(group(self.solid(shape, words[0], width or OUTLINE, self.draw(inside, True)), **place))
        return ''.join(out)

    def solid(self, shape, role, width, inside):
        """A lit shape: heavy line on the dark side, shade, colour, details, washes, rim light, line."""
        name = share(outline(shape))

        def same(**paint):
            return tag('use', href=f'#{name}', **paint)
        depth = 2 * (width - 2) if self.small else 9  # the finer the line, the smaller the shade and the rim light
        colour = self.colour(role)
        if colour in GLOWS:
            heart, middle, edge = GLOWS[colour]
            fill = same(fill=glow((0, heart), (.45, middle), (1, edge), cx=.54, cy=.52, r=.62)) + inside
        else:
            fill = (same(fill=self.tone(role), transform=f'translate({depth:g} {-.78 * depth:g})') + inside
                    + same(fill=WARM) + same(fill=COOL))
        return (same(fill=INK, stroke=INK, stroke_width=width, transform='translate(-1.6 1.8)')
                + same(fill=self.tone(role + '-lo'))
                + clipped(same(), fill + same(fill='none', stroke=RIM, stroke_width=width + depth))
                + same(fill='none', stroke=LINE, stroke_width=width * .85))

    def cast(self, drawings):
        """From now on '<use class="in"/>' draws the shadow that these throw on what is below them."""
        shapes = [shape for drawing in drawings for shape in drawing
                  if marks(shape) and not {'line', 'in', 'flat'} & set(marks(shape))]
        self.shadow = placed(''.join(map(outline, shapes)), -4, 11, fill=self.tone('skin-lo'))
