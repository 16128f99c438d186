"""Writes SVG: elements, documents, and shared definitions such as gradients, clip paths and masks.

The id of a definition is a hash of its content. So the same drawing always gives the same text, and the packer detects
changed drawings by comparing texts.
"""
import hashlib
import re

DEFINITIONS = {}  # id -> element


def tag(name, inside='', **attributes):
    """An element. Numbers are rounded, stroke_width becomes stroke-width, and empty attributes are left out."""
    text = ''.join(f' {key.replace("_", "-")}="{value if isinstance(value, str) else f"{round(value, 2):g}"}"'
                   for key, value in attributes.items() if value not in (None, ''))
    return f'<{name}{text}>{inside}</{name}>' if inside else f'<{name}{text}/>'


def path(data, **attributes):
    return tag('path', d=data, **attributes)


def rect(x, y, width, height, radius, fill, **attributes):
    return tag('rect', x=x, y=y, width=width, height=height, rx=radius, fill=fill, **attributes)


def circle(x, y, radius, fill, **attributes):
    return tag('circle', cx=x, cy=y, r=radius, fill=fill, **attributes)


def ellipse(x, y, radius_x, radius_y, fill, **attributes):
    return tag('ellipse', cx=x, cy=y, rx=radius_x, ry=radius_y, fill=fill, **attributes)


def group(*art, **attributes):
    return tag('g', ''.join(art), **attributes)


def placed(art, x, y, scale=1, rotation=0, **attributes):
    """A drawing, moved, rotated and scaled; a negative scale mirrors it."""
    rotated = f' rotate({rotation:g})' if rotation else ''
    scaled = f' scale({scale:g} {abs(scale):g})' if scale != 1 else ''
    return group(art, transform=f'translate({x:g} {y:g}){rotated}{scaled}', **attributes)


def define(definition):
    """Returns the id by which drawings refer to an element. Documents contain the definitions that they refer to."""
    name = 'd' + hashlib.md5(definition.encode()).hexdigest()[:10]
    DEFINITIONS[name] = re.sub(r'^<(\w+)', rf'<\1 id="{name}"', definition)
    return name


def gradient_stops(stops):
    """stops: (offset, colour) or (offset, colour, opacity)"""
    return ''.join(tag('stop', offset=offset, stop_color=colour, stop_opacity=opacity[0] if opacity else None)
                   for offset, colour, *opacity in stops)


def linear_gradient(*stops, x1=None, y1=None, x2=0, y2=1, gradientUnits=None):
    """A fill; from top to bottom, unless other ends are given."""
    ends = {'gradientUnits': gradientUnits, 'x1': x1, 'y1': y1, 'x2': x2, 'y2': y2}
    return f'url(#{define(tag("linearGradient", gradient_stops(stops), **ends))})'


def radial_gradient(*stops, **attributes):
    """A fill, from the centre outwards."""
    return f'url(#{define(tag("radialGradient", gradient_stops(stops), **attributes))})'


def clipped(shape, art):
    return group(art, clip_path=f'url(#{define(tag("clipPath", shape))})')


def masked(fill, art, *area):
    """A drawing with a luminance mask: it is opaque where the fill of the area is white."""
    return group(art, mask=f'url(#{define(tag("mask", rect(*area, 0, fill), maskUnits="userSpaceOnUse"))})')


def document(view_box, art):
    """An SVG file. view_box: left, top, width, height."""
    needed, unread = {}, [art]
    while unread:
        for name in re.findall(r'#(d[0-9a-f]{10})\b', unread.pop()):
            if name not in needed:
                needed[name] = DEFINITIONS[name]
                unread.append(DEFINITIONS[name])
    _, _, width, height = view_box
    return tag('svg', tag('defs', ''.join(needed.values())) + art, xmlns='http://www.w3.org/2000/svg', width=width,
               height=height, viewBox=' '.join(f'{side:g}' for side in view_box), stroke_linejoin='round',
               stroke_linecap='round')
