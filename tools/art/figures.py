"""Composes heroes, monsters, bosses and pets from recipes, which list their parts and colours, and a skeletal rig.

In all drawings the feet are at (0, 0), y grows downwards, and the figure faces right.
"""
import xml.etree.ElementTree as ET

from clips import CLIPS, REST, sample
from painter import SYMBOLS, Painter, classes
from sources import ART, drawings_of, lines
from svg import group

HEROES = 'DEFENSE', 'MELEE', 'RANGE', 'SUPPORT'

BONES = {  # parent, pivot
    'root': (None, 0, 0),
    'aura': ('root', 4, -230),
    'body': ('root', 4, -90),
    'legN': ('root', -24, -92),  # N is near, F is far
    'legF': ('root', 30, -92),
    'head': ('body', 10, -188),
    'hair': ('head', 0, -330),
    'back': ('body', 4, -184),
    'cape': ('body', 4, -184),
    'wings': ('aura', 4, -170),
    'drift': ('aura', 4, -230),
    'wheel': ('aura', 4, -230),
    'pole': ('body', -20, -110),
    'pendant': ('pole', 160, -440),
    'pendantFar': ('pole', 200, -466),
    'armN': ('body', -38, -172),
    'armF': ('body', 42, -170),
    'weapon': ('armN', -76, -100),
    'off': ('armF', 94, -118),
    'lamp': ('armF', 94, -118),
    # of beasts; limbs are arms and wings of bosses
    'top': ('body', 0, -150),
    'tail': ('body', -64, -62),
    'flaps': ('body', 4, -98),
    'paw': ('body', -66, -84),
    'limbN': ('body', -64, -270),
    'limbF': ('body', 76, -270),
}
HELD = 'weapon', 'off', 'lamp'  # drawn around the grip; they move with the hand but keep their own rotation

# Secondary motion: bones that swing like springs. The share of a rotation by which they lag behind, the largest
# deflection in degrees, and the direction in which wind from the front and from below turns them (1 is clockwise).
SWAYS = {
    'hair': (.45, 9, 1, 1),
    'cape': (.7, 20, 1, 1),
    'pole': (.3, 6, -1, 0),
    'pendant': (.9, 26, 1, 0),
    'pendantFar': (.9, 22, 1, 0),
    'lamp': (.9, 24, 1, 0),
    'top': (.3, 6, -1, 0),
    'tail': (.5, 16, .6, 1),
}

# Draw order from back to front: 'kind-piece' of a part, and its bone, unless the drawing has a data-bone.
SLOTS = [slot.split() for slot in '''
    aura aura, back back, back-lamp pendant, tail tail, hair-back hair, outfit-armF armF, legs-F legF, legs-N legN,
    outfit-torso body, off off, head head, face head, mark head, hair-front head, hat head, weapon weapon,
    outfit-armN armN, aura-front aura, body-wingF limbF, body-wingN limbN, body-F legF, body-N legN, body-body body,
    top top, gaze head, charm head, body-paw paw, body-armN limbN'''.split(',')]

# Colour role -> colour, unless a recipe sets another one.
DEFAULT_COLOURS = dict(word.split('=') for word in '''
    skin=skin1 hair=brown eye=amber cloth=teal cloth2=cream trim=coral cape=red shirt=cream pants=indigo boots=brown
    leather=brown metal=steel wax=lilac bone=sand ember=amber belly=cream beak=amber wing=wood fin=coral face=coal
    light=moon ooze=navy'''.split())


def read_parts():
    """word -> (kind, {piece: drawing}). The file name begins with the kind; ids are 'word' or 'word-piece'."""
    parts = {}
    for path in sorted((ART / 'figures' / 'parts').glob('*.svg')):
        kind = path.name.split('.')[0]
        for drawing in drawings_of(path):
            SYMBOLS[drawing.get('id')] = drawing
            word, _, piece = drawing.get('id').partition('-')
            known, pieces = parts.setdefault(word, (kind, {}))
            assert known == kind, f'{word} is both a {known} and a {kind}'
            pieces[piece] = drawing
    return parts


PARTS = read_parts()


def add_fur(body, fur):
    """The body with the pattern of its fur, such as stripes, clipped to its first shape."""
    shapes = list(body)
    first = next((i for i, shape in enumerate(shapes) if i and 'in' not in classes(shape)), len(shapes))
    inside = [ET.Element(shape.tag, {**shape.attrib, 'class': shape.get('class') + ' in'})
              for drawing in fur for shape in drawing]
    result = ET.Element('g', body.attrib)
    result.extend(shapes[:first] + inside + shapes[first:])
    return result


def bone_transform(bone, pose):
    """The SVG transform of a bone in a pose, including its parents (forward kinematics)."""
    transform = ''
    while bone:
        parent, x, y = BONES[bone]
        rotation, dx, dy, scale_x, scale_y = pose.get(bone, REST)
        if bone in HELD:
            rotation -= pose.get(parent, REST)[0]
        if (rotation, dx, dy, scale_x, scale_y) != REST:
            own = f'rotate({rotation:g}) scale({scale_x:g} {scale_y:g})'
            transform = f'translate({x + dx:g} {y + dy:g}) {own} translate({-x:g} {-y:g}) {transform}'
        bone = parent
    return transform.strip()


class Figure:
    def __init__(self, recipe):
        self.name, self.role, rarity, *words = recipe.split()
        self.rarity = int(rarity)
        self.is_hero = self.role in HEROES
        self.model = ''.join(word.capitalize() for word in self.name.split('_'))  # its name in the tables
        self.colours = {**DEFAULT_COLOURS, **dict(word.split('=') for word in words if '=' in word)}
        self.colours.setdefault('hand', self.colours['skin'])
        self.size = float(self.colours.pop('size', 1))  # of the whole figure; portraits ignore it
        self.parts = {}  # kind -> [pieces of a part]
        for word in ['human'] * self.is_hero + [word for word in words if '=' not in word]:
            if word[0] == '-':
                self.parts.pop(word[1:], None)  # '-hat' removes the hat
                continue
            kind, pieces = PARTS[word]
            limit = 2 if kind in ('face', 'back') else 1  # eyes and mouth, pole and cape; else the last one wins
            self.parts[kind] = [*self.parts.get(kind, []), pieces][-limit:]

    def pieces(self, face='', material=None):
        """Yields (slot, bone, art) in draw order. A face is 'eyes+mouth' for heroes, a piece of the gaze for beasts."""
        painter, parts = Painter(self.colours, material=material), dict(self.parts)
        if face not in ('', 'open') and len(parts.get('face', ())) > 1:
            eyes, _, mouth = face.partition('+')
            if eyes == 'brave' and parts['face'][0] is PARTS['dot'][1]:
                eyes = 'dot'  # these eyes don't change when they get angry
            parts['face'] = [PARTS[eyes][1], PARTS[mouth][1] if mouth else parts['face'][1]]
        if 'body' in parts:
            body = parts['body'][0]['body']
            parts['gaze'] = [{'': gaze.get(face, gaze[''])} for gaze in parts.get('gaze', ())]
            parts['body'] = [{**parts['body'][0], 'body': add_fur(body, [fur[''] for fur in parts.get('fur', ())])}]
        painter.cast_shadow(pieces[piece] for kind, piece in (('hair', 'front'), ('hat', ''))
                            for pieces in parts.get(kind, ()) if piece in pieces)
        for slot, bone in SLOTS:
            kind, _, piece = slot.partition('-')
            for drawing in [pieces[piece] for pieces in parts.get(kind, ()) if piece in pieces]:
                art = painter.draw(drawing)
                bone = drawing.get('data-bone', bone)
                if bone in HELD:
                    _, x, y = BONES[bone]
                    art = group(art, transform=f'translate({x} {y}) rotate({drawing.get("data-rest", 0)})')
                elif slot in ('gaze', 'top', 'charm') and body.get('data-' + slot):
                    art = group(art, transform=body.get('data-' + slot))
                yield slot, bone, art

    def clip(self, name):
        """'Run' -> the clip of this figure's gait, such as 'beast.Run.fly', or else that of its kind, 'beast.Run'. The
        body of a beast or the weapon of a hero names the gait."""
        kind = 'hero' if self.is_hero else 'beast'
        drawing = self.parts['body'][0]['body'] if 'body' in self.parts else self.parts.get('weapon', [{'': {}}])[0]['']
        own = f'{kind}.{name}.{drawing.get("data-gait", "")}'
        return own if own in CLIPS else f'{kind}.{name}'

    def drawing(self, clip='', t=0, face='', material=None):
        """The figure, posed by a clip at t from 0 to 1."""
        pose, mood = sample(clip, t) if clip else ({}, '')
        art = [group(art, transform=bone_transform(bone, pose)) for _, bone, art in self.pieces(face or mood, material)]
        return group(*art, transform=f'scale({self.size:g})' if self.size != 1 else None)

    def figurine(self, material):
        """A statue of the hero in one material, on a stand."""
        stand = [ET.Element('ellipse', {'class': 'base', 'rx': across, 'ry': down, 'cy': y})
                 for across, down, y in (('130', '34', '22'), ('118', '28', '4'))]
        return Painter({}, material=material).draw(stand) + self.drawing(material=material)


def read_recipes():
    recipes = {line.split()[0]: line for name in ('heroes', 'beasts') for line in lines(f'figures/{name}.txt')}
    for line in lines('figures/costumes.txt'):  # the hero's recipe, then words that override it
        name, hero, *words = line.split()
        recipes[name] = ' '.join([name, *recipes[hero].split()[1:], *words])
    return recipes


RECIPES = read_recipes()
FIGURES = {name: Figure(recipe) for name, recipe in RECIPES.items()}
