"""SVG text: elements, documents, and the gradients, clips and shapes that drawings share.

A shared definition is named after its content. So the same drawing always gives the same text, wherever it is used,
and the packer notices by the text alone whether a picture has changed.
"""
import hashlib
import re

SHARED = {}


def tag(name, inside='', **attributes):
    """An element. Numbers are rounded, stroke_width is written stroke-width, and what is empty is left out."""
    words = ''.join(f' {key.replace("_", "-")}="{value if isinstance(value, str) else f"{round(value, 2):g}"}"'
                    for key, value in attributes.items() if value not in (None, ''))
    return f'<{name}{words}>{inside}</{name}>' if inside else f'<{name}{words}/>'


def path(line, **attributes):
    return tag('path', d=line, **attributes)


def box(x, y, width, height, corner, fill, **more):
    return tag('rect', x=x, y=y, width=width, height=height, rx=corner, fill=fill, **more)


def disc(x, y, radius, fill, **more):
    return tag('circle', cx=x, cy=y, r=radius, fill=fill, **more)


def oval(x, y, across, down, fill, **more):
    return tag('ellipse', cx=x, cy=y, rx=across, ry=down, fill=fill, **more)


def group(*art, **attributes):
    return tag('g', ''.join(art), **attributes)


def placed(art, x, y, size=1, turn=0, **more):
    """A drawing somewhere else; a negative size mirrors it."""
    turned = f' rotate({turn:g})' if turn else ''
    scaled = f' scale({size:g} {abs(size):g})' if size != 1 else ''
    return group(art, transform=f'translate({x:g} {y:g}){turned}{scaled}', **more)


def share(definition):
    """Keeps an element for all documents that refer to it, and returns its name."""
    name = 'd' + hashlib.md5(definition.encode()).hexdigest()[:10]
    SHARED[name] = re.sub(r'^<(\w+)', rf'<\1 id="{name}"', definition)
    return name


def stops(places):
    """places: (offset, colour, opacity), the opacity may be missing."""
    return ''.join(tag('stop', offset=place, stop_color=colour, stop_opacity=opacity[0] if opacity else None)
                   for place, colour, *opacity in places)


def slope(*places, x1=None, y1=None, x2=0, y2=1, gradientUnits=None):
    """The paint of a gradient from top to bottom, or between other ends."""
    ends = {'gradientUnits': gradientUnits, 'x1': x1, 'y1': y1, 'x2': x2, 'y2': y2}
    return f'url(#{share(tag("linearGradient", stops(places), **ends))})'


def glow(*places, **shape):
    """The paint of a gradient from the middle outwards."""
    return f'url(#{share(tag("radialGradient", stops(places), **shape))})'


def clipped(shape, art):
    """What of a drawing lies inside a shape."""
    return group(art, clip_path=f'url(#{share(tag("clipPath", shape))})')


def faded(paint, art, *frame):
    """A drawing that is seen as far as a paint within the frame is white."""
    return group(art, mask=f'url(#{share(tag("mask", box(*frame, 0, paint), maskUnits="userSpaceOnUse"))})')


def document(frame, art):
    """A picture of what lies within a frame: left, top, width, height."""
    needed, unread = {}, [art]
    while unread:
        for name in re.findall(r'#(d[0-9a-f]{10})\b', unread.pop()):
            if name not in needed:
                needed[name] = SHARED[name]
                unread.append(SHARED[name])
    _, _, width, height = frame
    return tag('svg', tag('defs', ''.join(needed.values())) + art, xmlns='http://www.w3.org/2000/svg', width=width,
               height=height, viewBox=' '.join(f'{side:g}' for side in frame), stroke_linejoin='round',
               stroke_linecap='round')
