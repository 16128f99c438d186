"""SVG text: documents, and the gradients, clips and shapes that their drawings share.

A shared definition is named after its content. So the same drawing always gives the same text, wherever it is used,
and the packer notices by the text alone whether a picture has changed.
"""
import hashlib
import re

SHARED = {}


def share(definition):
    """Keeps '<linearGradient ...>...' for all documents that refer to it, and returns its name."""
    name = 'd' + hashlib.md5(definition.encode()).hexdigest()[:10]
    SHARED[name] = re.sub(r'^<(\w+)', rf'<\1 id="{name}"', definition)
    return name


def stops(*places):
    """places: (offset, colour, opacity), the opacity may be missing."""
    return ''.join(f'<stop offset="{place:g}" stop-color="{colour}"'
                   + (f' stop-opacity="{opacity[0]:g}"/>' if opacity else '/>') for place, colour, *opacity in places)


def down(*places, ends='x2="0" y2="1"'):
    """The paint of a gradient from top to bottom, or between other ends."""
    return f'url(#{share(f"<linearGradient {ends}>{stops(*places)}</linearGradient>")})'


def around(*places, shape=''):
    """The paint of a gradient from the middle outwards."""
    return f'url(#{share(f"<radialGradient {shape}>{stops(*places)}</radialGradient>")})'


def clipped(shape, art):
    """What of a drawing lies inside a shape."""
    return f'<g clip-path="url(#{share(f"<clipPath>{shape}</clipPath>")})">{art}</g>'


def placed(art, x, y, size=1, turn=0, more=''):
    """A drawing somewhere else; a negative size mirrors it."""
    turned = f' rotate({turn:g})' if turn else ''
    scaled = f' scale({size:g} {abs(size):g})' if size != 1 else ''
    return f'<g transform="translate({x:g} {y:g}){turned}{scaled}"{more and " " + more}>{art}</g>'


def document(box, art):
    """A picture of what lies within box: left, top, width, height."""
    needed, unread = {}, [art]
    while unread:
        for name in re.findall(r'#(d[0-9a-f]{10})\b', unread.pop()):
            if name not in needed:
                needed[name] = SHARED[name]
                unread.append(SHARED[name])
    left, top, width, height = box
    return (f'<svg xmlns="http://www.w3.org/2000/svg" width="{width:g}" height="{height:g}" '
            f'viewBox="{left:g} {top:g} {width:g} {height:g}" stroke-linejoin="round" stroke-linecap="round">'
            f'<defs>{"".join(needed.values())}</defs>{art}</svg>')
