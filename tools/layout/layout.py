#!/usr/bin/env python3
"""Turns lists of what stands where into first layouts, to be finished by hand.

layout.py LISTS OUT [TEXTS]     LISTS/<Class>.txt -> OUT/<folder>/<Class>.xml, and the pieces that several share

A list has a line for each child, tab-separated, under a line that names the columns:
  path kind x y width height style size     x and y: its middle, from that of the screen or of its frame
  shows    notes
  frame    path of the template within which it is counted, with a / at the end
  order    of drawing
  lines    "wrap": breaks into lines from its place downwards, "around": around its middle
  scale    at which a template is shown; of a model, which stands on its feet, how large a unit of the world is
  states   in which it is seen: "main", and others; with none it is hidden
  list     how the rows of a list stand, in the words of the layouts
  text     number of a text; words: what the picture says
  args     how many places the text has to fill; "fixed" for words that no code writes
TEXTS is a table with the columns id and name.
"""
import copy
import csv
import os
import re
import sys
from xml.sax.saxutils import quoteattr

CREAM = '#fff3d6'
INKS = {CREAM: '', '#cfcaf0': 'quiet', '#ffcf6b': 'accent', '#4a1f2e': 'dark'}
FOLDERS = {'UITitle': 'Main', 'UILobby': 'Main', 'TextDamage': 'Battle', 'TextSkill': 'Battle', 'UIHpBar': 'Battle',
           'IconBuff': 'Battle'}
# What Styles.xml has for pieces of the interface: they reach beyond their object, or bring more than a picture.
STYLES = {'panel', 'board', 'paper', 'title', 'inset', 'strip', 'row', 'row_done', 'sign', 'entry', 'tile_button',
          'tab_on', 'tab_off', 'tab_lock', 'slider', 'close', 'dot', 'dim', 'beam', 'cover', 'bubble_line',
          *(size + '_' + use for size in ('big', 'button', 'small') for use in ('lit', 'unlit', 'danger', 'off')),
          *(part + height for part in ('gauge', 'fill') for height in ('34', '24', '18', '11', '8'))}
# What looks the same wherever it stands, only larger or smaller, has a file of its own.
SHARED = {'UIGoodsItem', 'UIPopupProfileItem', 'UIPopupSummonItem', 'UIPopupShopTicketItem', 'UIPopupCharItem',
          'UIPopupPetItem', 'UIPopupFigureItem', 'UIPopupShopGoodsItem', 'UIPopupCharCostumeItem', 'UIPopupCharPointItem'}
# So has what stands more than once in lists, or numbered: named like its class, or after its first screen, or here.
NAMES = {'UIPopupDice/Item': 'UIPopupQuestItem', 'UIPopupAttend/List': 'UIPopupPassList',
         'UIPopupDice/List': 'UIPopupPassListSmall', 'UIPopupDice/Title': 'PassTitle',
         'UIPopupAdventureResult/btnAuto': 'AutoButton', 'UIPopupAdventureView/btnAuto': 'AutoButtonSmall',
         'UIPopupGuildRankingRewardInfo/RewardItem': 'RankingReward', 'UIPopupGuildMasterDelegate/Item': 'GuildMemberRow',
         'UIPopupSummon/Tab': 'SummonBanner', 'UIPopupSummon/btn': 'SummonButton', 'UIPopupClover/btn': 'CloverButton'}
HIDDEN = {'Dimmed', 'textProgress', 'Check', 'Lock', 'Event', 'Costume', 'Receive', 'Complete', 'Fade', 'Fresh', 'Equip', 'Select', 'Clear'}
NO_DIM = {'UIPopupDPS', 'UIPopupCharEquipProcess', 'UIPopupCharCameraProcess'}  # the battle, or the party, stays in use
FITTED = {'Tab', 'SubTab'}  # written by hand, since they fit themselves to any size
KINDS = {'text': 'Text', 'image': 'Image', 'gauge': 'Image', 'button': 'Button', 'card': 'Button', 'list': 'List',
         'input': 'Input', 'slider': 'Slider', 'joystick': 'Joystick'}
PLAIN_WORDS = {'?', '▶', 'Min', 'Max', '-1', '+1', '-10', '+10', '+100', 'VS'}  # no text of the tables, and never written by code
NUMBERED = re.compile(r'^(.*?)(\d+)(\)?)$')


def short(number):
    """At most two digits after the point; places and sizes need none."""
    return ('%.2f' % number).rstrip('0').rstrip('.')


def pair(one, other, between=','):
    return '%d%s%d' % (round(one), between, round(other))


class Node:
    """An object, and the element that it becomes. x and y count from the middle of its parent."""

    def __init__(self, name, row=None):
        self.name, self.row, self.children = name, row, []
        self.tag, self.attributes = 'Object', {}
        self.x = self.y = 0
        self.edge = ''  # of the content of a list, from which the place is counted
        number = lambda key: float(row and row.get(key) or 0)
        self.width, self.height, self.order = number('width'), number('height'), number('order')
        self.states = set(filter(None, row['states'].split(','))) if row else set()

    def child(self, name):
        return next((child for child in self.children if child.name == name), None)

    def first(self):
        """When it, or the first thing in it, is drawn."""
        return min([self.order] * bool(self.order) + [child.first() for child in self.children], default=0)

    def last(self):
        return max([self.order] + [child.last() for child in self.children])

    def seen(self):
        """The states in which something of it is seen."""
        return self.states if self.row else set().union(*(child.seen() for child in self.children))


# ---------------------------------------------------------------- from lines to a tree

def read(path):
    with open(path, newline='') as file:
        for row in csv.DictReader(file, delimiter='\t', quoting=csv.QUOTE_NONE):
            yield {key: value or '' for key, value in row.items()}


def grow(rows):
    """Each child under its parent. What is only named on the way fills what lies around it."""
    root = Node('')
    for row in sorted(rows, key=lambda row: row['path'].count('/')):
        if row['path'] == '.':
            root.width, root.height = float(row['width']), float(row['height'])
            continue
        node, names = root, row['path'].split('/')
        for i, name in enumerate(names):
            below = node.child(name)
            if not below:
                below = Node(name, row if i == len(names) - 1 else None)
                node.children.append(below)
            node = below
    place(root, '', '', 0, 0)
    return root


def place(node, path, frame, x, y):
    """x, y: the middle of the node within its frame."""
    for child in node.children:
        inner = path + child.name + '/'
        if not child.row:
            place(child, inner, frame, x, y)
            continue
        at = float(child.row['x']), float(child.row['y'])
        outer = (x, y) if child.row['frame'] == frame and path != frame else (0, 0)
        child.x, child.y = at[0] - outer[0], at[1] - outer[1]
        place(child, inner, child.row['frame'], *at)
    node.children.sort(key=Node.first)


def lift(node):
    """What lies behind figures that stand behind the panel "Background" gets an object of its own. A group that holds
    something in front of the panel stands in front of it as a whole."""
    panel = node.child('Background')
    if panel and panel.row:
        for group in node.children:
            if not group.row and group.first() < panel.order < group.last():
                group.order = panel.order + .5
        node.children.sort(key=lambda child: child.order or child.first())
    early = [child for child in panel.children if panel.row and child.first() < panel.order] if panel else []
    if early:
        scene = Node('Scene')
        scene.children = early
        scene.attributes = {'rect': '1080x1920', 'clip': 'yes'}
        panel.children = [child for child in panel.children if child not in early]
        for child in early:
            child.x, child.y = child.x + panel.x, child.y + panel.y
        node.children.insert(0, scene)


# ---------------------------------------------------------------- what an element says

def look(node):
    """The words of a style: "arrow, mirrored", "ribbon_win x 1.6", "fill18 #ffcf6b", "lantern_gold over shine_gold"."""
    row, out = node.row, node.attributes
    style, *more = row['style'].split(';')[0].split(', ')
    if more[:1] == ['button_unlit']:  # it is lit once it is chosen
        style = more[0]
    for word in more:
        if word == 'mirrored':
            out['mirrored'] = 'yes'
        elif word.startswith('turned by'):
            out['turn'] = str(-int(word.split()[-1]))  # the lists turn clockwise
        elif word.endswith('%'):
            out['opacity'] = short(float(word[:-1]) / 100)
    if ' over ' in style:
        above, style = style.split(' over ')
        paper = Node('Paper')
        paper.tag, paper.attributes = 'Image', {'rect': 'fill', 'sprite': above}
        node.children.insert(0, paper)
        out['margins'] = '61 61 65 65'
    name, scale, colour = re.fullmatch(r'(.*?)(?: x ([\d.]+))?(?: ?(#\w+))?', style).groups()
    if name == 'slope':
        stops = re.findall(r'([\d.]+) at (\d+)%', row['shows']) or [('0', '0'), ('0.9', '100')]
        out['slope'] = ' '.join(strength + '@' + place for strength, place in stops)
    elif name in STYLES and colour and name[:4] not in ('fill', 'bubb'):
        out['sprite'] = 'blank'  # which is white
    elif name in STYLES:
        out['style'] = name
        if scale:
            out['edges'] = scale
    elif name != 'no picture' and '{' not in name:
        out['sprite'] = name or 'white'
    if name == 'rays':  # white, and added to what is there
        colour = '#c5acd570' if 'in the middle' in row['shows'] else '#ffb04a50'
    if colour:
        out['colour'] = colour


def write(node, names):
    """How words look, and what they say."""
    row, out = node.row, node.attributes
    parts = row['style'].replace(',', '').split()
    colour = next((part for part in parts if part[0] == '#'), CREAM)
    out.update({'style': INKS[colour]} if INKS.get(colour) else {} if colour in INKS else {'colour': colour})
    out['size'] = str(round(float(row['size'] or 30)))
    if set(parts) & {'left', 'right'}:
        out['align'] = 'left' if 'left' in parts else 'right'
    if edge := re.search(r'edge ([\d.]+)', row['style']):
        out['edge'] = short(float(edge[1]) / 2)
    if row['lines']:
        out['wrap'] = 'yes'
    if row['lines'] == 'wrap':
        out['lines'] = 'top'
    if row['text'] in names and row['args'] in ('', '0'):
        out['label'] = names[row['text']]
    elif row['words'] in PLAIN_WORDS or row['args'] == 'fixed':
        out['text'] = row['words']
    elif row['words']:
        out['sample'] = re.sub(r'<(#\w+)>(.*?)</>', r'<color=\1>\2</color>', row['words'].replace('\\n', '\n'))


def box(node):
    """Where it stands. Texts of one line need no height."""
    line = node.tag == 'Text' and not node.row['lines']
    size = str(round(node.width)) if line else pair(node.width, node.height, 'x')
    return (size if pair(node.x, node.y) == '0,0' else pair(node.x, node.y) + ' ' + size) + node.edge


def dress(node, names):
    row, out = node.row, node.attributes
    node.tag = KINDS.get(row['kind'], 'Object')
    out['rect'] = box(node)
    if row['kind'] == 'model':
        out['rect'], out['sample'] = pair(node.x, node.y), row['style']
    if node.tag == 'Text':
        write(node, names)
    elif row['style'] and row['kind'] not in ('model', 'effect'):
        look(node)
        if node.tag == 'Object':
            node.tag = 'Image'
    if node.tag == 'Image' and near(node.width, 1080) and near(node.height, 1920) and 'style' not in out:
        out['rect'] = 'fill'
        out.update({'cover': 'yes'} if 'slope' not in out and out.get('sprite') != 'white' else {})
    if node.tag == 'Object' and near(node.width, 1080) and near(node.height, 1920):
        out['rect'] = 'fill'
    if row['list']:
        kind = row['list'].partition(' ')[0]
        out['recycled' if kind == 'recycled' else 'list'] = row['list'].removeprefix('recycled ')
        if kind == 'horizontal' and node.tag == 'List':
            node.tag = 'Strip'
    if row['scale']:
        out['scale'] = row['scale']
    notes = row['shows']
    for note, attribute, value in (('fill from above', 'fill', 'top'), ('digits only', 'digits', 'yes'),
                                   ('read only', 'readonly', 'yes'), ('added', 'light', 'yes'), ('turned upwards', 'turn', '90'),
                                   ('turning', 'parts', 'RotationObject(Z 20)'), ('swallows taps', 'block', 'yes'),
                                   ('lets no taps through', 'block', 'yes')):
        if note in notes:
            out[attribute] = value


def keep_to_edge(node):
    """Of a taller screen: the places in the lists are those of one that is 1920 high."""
    for note, edge, shift in (('at the upper edge', 'top', -960), ('at the lower edge', 'bottom', 960)):
        if note in node.row['shows']:
            node.attributes['rect'] = '%s %s %s' % (pair(node.x, node.y + shift), pair(node.width, node.height, 'x'), edge)
    if node.row['style'].partition(' ')[0] in ('panel', 'paper') and node.y - node.height / 2 < -960:
        node.attributes['rect'] += ' down'
        for child in node.children:  # its middle moves
            child.y, child.edge = child.y - node.height / 2, ' top'


def unpack(node):
    """The rows of a list are written into it. If it puts them in order they have no place of their own."""
    window = node.child('Viewport') if node.tag in ('List', 'Strip') else None
    if window:
        rows = (window.child('Content') or Node('')).children
        node.children = [child for child in window.children if child.name != 'Content'] + rows
        for child in window.children:
            child.name = 'Viewport/' + child.name
    elif 'list' in node.attributes:
        rows = node.children
    else:
        return
    ordered = {'list', 'recycled'} & set(node.attributes)
    for child in rows:
        if not ordered and not child.row:  # keeps its places when the content grows
            child.attributes['rect'] = '0,%d %s top' % (-node.height / 2, pair(node.width, node.height, 'x'))
        if ordered and child.row:
            in_a_row = (node.attributes.get('list') or '').partition(' ')[0]
            child.x = 0 if in_a_row != 'vertical' else child.x
            child.y = 0 if in_a_row != 'horizontal' else child.y
        elif node.tag == 'Strip':
            child.x, child.edge = child.x + node.width / 2, ' left'
        elif node.tag == 'List':
            child.y, child.edge = child.y - node.height / 2, ' top'


def dress_all(node, names, state='main'):
    """Hidden is what the first state does not show; what is in there then stands as in the first state that does."""
    for child in list(node.children):
        if child.row:
            dress(child, names)
            keep_to_edge(child)
            unpack(child)
        seen, inner = child.seen(), state
        if child.row and ('never shown' in child.row['shows'] or child.row['style'].startswith('hidden')):
            seen = set()
        if state and state not in seen and (child.row or child.children):
            inner = min(seen, default='')
            if child.attributes.get('style') != 'dot':
                child.attributes['active'] = 'no'
        dress_all(child, names, inner)


# ---------------------------------------------------------------- short forms

def near(one, other, by=3.0):
    return abs(one - other) <= by


def shorten(node):
    """Leaves out what a style, or a button with its label, does by itself."""
    out = node.attributes
    for child in node.children:
        shorten(child)
        own = child.attributes
        corner = near(child.x, node.width / 2 - 8, 7) and near(child.y, node.height / 2 - 6, 7)
        if own.get('style') == 'dot' and corner:
            del own['rect']
        elif own.get('style') == 'close':
            own['rect'] = pair(child.x, child.y)
        elif (node.row and child.tag == 'Image' and near(child.x, 0, 1) and near(child.y, 0, 1)
              and near(child.width, node.width, 1) and near(child.height, node.height, 1)):
            own['rect'] = 'fill'
    label = node.child('Text')
    if node.tag != 'Button' or 'style' not in out or not label or label.tag != 'Text' or label.children:
        return
    said = label.attributes
    if re.fullmatch(r'[+-]\d+', said.get('text', '')):
        out['button'] = said['text'].lstrip('+')  # by which it changes a number
    ink = 'dark' if out['style'].endswith('_lit') else ''
    if (near(label.x, 0) and near(label.y, 0) and near(label.width, node.width - 32, 14) and said.get('style', '') == ink
            and not set(said) - {'rect', 'style', 'size', 'label', 'text', 'sample', 'edge'}):
        out.update({key: said[key] for key in ('label', 'text', 'sample', 'size') if key in said})
        node.children.remove(label)


def plain_name(node):
    """Without a number: "Slot (3)" is a Slot."""
    return NUMBERED.sub(r'\1', node.name).rstrip(' (')


def kind_of(node):
    """The shared piece that a node is, if any."""
    name = plain_name(node)
    inner = {child.name: child for child in node.children}
    if name in SHARED and inner and (name != 'UIGoodsItem' or near(node.width, node.height, 1)):
        return name
    if not {'Bg', 'Text'} <= set(inner) or not node.row:
        return None
    if 'Lock' in inner and 'Noti' in inner and len(inner) == 4 and node.tag == 'Button':
        return {'tab': 'Tab', 'sma': 'SubTab'}.get(inner['Bg'].attributes.get('style', '')[:3])
    if 'Icon' in inner and inner['Bg'].attributes.get('sprite', '').startswith('Rarity') and near(node.width, node.height, 1):
        icon, text = inner['Icon'], inner['Text']
        if near(icon.width / node.width, .74, .02) and near(text.y / node.width, -.37, .01):
            return 'UIGoodsItem'


def is_row(node, screen=''):
    if not node.row or len(element(node, 0).splitlines()) < 5:
        return False
    return re.search(r'/Content/[^/]*$', node.row['path']) or NUMBERED.match(node.name) or screen + '/' + plain_name(node) in NAMES


def unite(piece, node):
    """Adds what only this one of its kind has."""
    size = piece.width / node.width
    for child in node.children:
        if not piece.child(child.name):
            added = copy.deepcopy(child)
            added.x, added.y, added.width, added.height = (size * value for value in (child.x, child.y, child.width, child.height))
            if added.attributes.get('rect') not in (None, 'fill'):
                added.attributes['rect'] = box(added)
            piece.children.append(added)


def count(node, screen, pieces):
    """Collects what is shared: the fullest of each kind, and how often every row comes."""
    for child in node.children:
        count(child, screen, pieces)
        kind = kind_of(child)
        if kind:
            unite(pieces.setdefault(kind, copy.deepcopy(child)), child)
        elif is_row(child, screen) or shape(child) in pieces.get('rows', {}):
            pieces.setdefault('rows', {}).setdefault(shape(child), []).append((screen, child))


def hide(node):
    """Of a piece only what is always seen; the rest depends on whose it is."""
    for child in node.children:
        if child.name in HIDDEN:
            child.attributes['active'] = 'no'
        hide(child)


def differences(node, piece, path):
    """Pictures and labels that the piece has not, as elements that set only these."""
    for child, other in zip(node.children, piece.children):
        said = {key: value for key, value in child.attributes.items()
                if key in ('sprite', 'label', 'text') and value != other.attributes.get(key)}
        if said:
            change = Node(path + child.name)
            change.tag, change.attributes = child.tag, said
            yield change
        yield from differences(child, other, path + child.name + '/')


def share(node, pieces, named):
    """Puts a use in the place of what is shared."""
    for child in node.children:
        kind = kind_of(child) or (named.get(shape(child)) if child.row else None)
        if not kind:
            share(child, pieces, named)
            continue
        piece, own = pieces[kind], child.attributes
        use = {'layout': 'Items/' + kind}
        if pair(child.x, child.y) != '0,0':
            use['rect'] = pair(child.x, child.y) + child.edge
        if kind in FITTED:
            use['rect'] = own['rect']  # as wide as it needs to be
            label = child.child('Text').attributes
            use.update({key: label[key] for key in ('label', 'text', 'sample', 'size') if key in label})
        else:
            scale = child.width / piece.width * float(own.get('scale', 1))
            if not near(scale, 1, .01):
                use['scale'] = short(scale)
        if child.tag == 'Button' and piece.tag != 'Button':
            use['button'] = '0'
        if own.get('active'):
            use['active'] = 'no'
        known = {inner.name for inner in piece.children}
        more = [] if kind in SHARED or kind in FITTED else list(differences(child, piece, ''))
        child.tag, child.attributes = 'Use', use
        child.children = [inner for inner in child.children if inner.name not in known] + more


def element(node, depth, number=None):
    """The lines of an element. With the number in its name it stands for all that are like it."""
    name, out = node.name, dict(node.attributes)
    while not node.row and not out and len(node.children) == 1:
        node = node.children[0]
        name, out = name + '/' + node.name, dict(node.attributes)
    if number is not None:
        name = NUMBERED.sub(r'\1{0}\3', name)
        out = {key: re.sub(r'(?<!\d)%d$' % number, '{0}', value) if key == 'sprite' else value for key, value in out.items()}
    said = ''.join(' %s=%s' % (key, quoteattr(value, {'\n': '&#10;'})) for key, value in {'name': name, **out}.items())
    start = '  ' * depth + '<' + node.tag + said
    if not node.children:
        return start + '/>\n'
    return start + '>\n' + elements(node.children, depth + 1) + '  ' * depth + '</' + node.tag + '>\n'


def plain(node, number):
    """What has to be the same for nodes to be one repetition: all but their own place and what pictures say in them."""
    lines = element(node, 0, number)
    lines = re.sub(r' sample="[^"]*"', '', lines)
    return re.sub(r' rect="[^" ]* ', ' rect="', lines, count=1)


def shape(node):
    """What has to be the same for rows to be one piece: what they say and show is for the code."""
    lines = re.sub(r' (label|text|sprite|colour|active|style)="[^"]*"', '', plain(node, None))
    return plain_name(node) + re.sub(r' name="[^"]*"', '', lines, count=1)


def steps(places):
    """Columns and steps of a grid with these places, in its order; none if they are in none."""
    for columns in range(len(places), 0, -1):
        across = places[1][0] - places[0][0] if columns > 1 else 0
        down = places[columns][1] - places[0][1] if columns < len(places) else 0
        if all(near(x, places[0][0] + i % columns * across, 1) and near(y, places[0][1] + i // columns * down, 1)
               for i, (x, y) in enumerate(places)):
            return columns, across, down


def elements(nodes, depth):
    out, nodes = '', list(nodes)
    for node in nodes:
        if node.row and node.row['kind'] == 'effect':
            out += '%s<!-- %s: %s (%s) -->\n' % ('  ' * depth, node.name, node.row['style'], node.row['shows'])
    while nodes:
        first = nodes[0]
        match = NUMBERED.match(first.name)
        like = [first]
        if match and first.row:
            start = int(match[2])
            for node in nodes[1:]:
                other = NUMBERED.match(node.name)
                if (other and node.row and other[1] == match[1] and int(other[2]) == start + len(like)
                        and plain(node, start + len(like)) == plain(first, start)):
                    like.append(node)
        grid = None
        while len(like) > 2 and not (grid := steps([(node.x, node.y) for node in like])):
            like.pop()
        if not grid:
            like = [first]
            out += element(first, depth)
        else:
            columns, across, down = grid
            turn = ' columns="%d"' % columns if columns < len(like) else ''
            step = ' step="%s"' % pair(across, down) if across or down else ''
            out += '%s<Repeat from="%d" to="%d"%s%s>\n%s%s</Repeat>\n' % (
                '  ' * depth, start, start + len(like) - 1, step, turn, element(first, depth + 1, start), '  ' * depth)
        nodes = [node for node in nodes if node not in like]
    return out


# ---------------------------------------------------------------- files

def save(out, folder, name, text):
    os.makedirs(os.path.join(out, folder), exist_ok=True)
    with open(os.path.join(out, folder, name + '.xml'), 'w') as file:
        file.write(text)


def main(lists, out, texts=None):
    names = {row['id']: row['name'] for row in read(texts)} if texts else {}
    screens, pieces = {}, {}
    for file in sorted(os.listdir(lists)):
        name = file.removesuffix('.txt')
        root = screens[name] = grow(read(os.path.join(lists, file)))
        lift(root)
        dress_all(root, names)
        shorten(root)
        count(root, name, pieces)
    named = {}
    for lines, found in pieces.pop('rows').items():
        if len(found) > 1:
            screen, node = found[0]
            name = plain_name(node)
            name = NAMES.get(screen + '/' + name) or (name if name.startswith('UI') else re.sub('^UI(Popup)?', '', screen) + name.title())
            while name in pieces:
                name += 'Other'
            named[lines], pieces[name] = name, copy.deepcopy(node)
    print('shared:', ' '.join(sorted(pieces)))
    for name, node in pieces.items():
        if name not in FITTED:
            node = copy.deepcopy(node)
            share(node, pieces, named)
            node.attributes = {key: value for key, value in node.attributes.items() if key not in ('active', 'scale')}
            hide(node)
            node.attributes['rect'] = pair(node.width, node.height, 'x')
            save(out, 'Items', name, re.sub(' name="[^"]*"', '', element(node, 0), count=1))
    for name, root in screens.items():
        share(root, pieces, named)
        folder = FOLDERS.get(name, 'Popup' if name.startswith('UIPopup') else 'Common')
        save(out, folder, name, whole(name, folder, root))


def whole(name, folder, root):
    """The whole of it. Behind a panel all other screens are dimmed; a sheet leaves what is above it as it is."""
    inside = elements(root.children, 1)
    if folder != 'Popup':
        size = ' rect="%s"' % pair(root.width, root.height, 'x') if 0 < root.width < 1080 else ''
        return '<Screen%s>\n%s</Screen>\n' % (size, inside)
    covered = re.search(r'<Image name="[^"]*" rect="fill"', inside)
    if 'style="beam"' in inside:
        behind = '  <Image name="Ground" style="ground"/>\n' if root.child('Scene') else ''
        return '<Screen style="sheet">\n%s%s</Screen>\n' % (behind, inside)
    if covered or name in NO_DIM:
        return '<Screen%s>\n%s</Screen>\n' % ('' if name in NO_DIM else ' block="yes"', inside)
    return '<Screen style="popup">\n  <Image name="Dim" style="dim"/>\n%s</Screen>\n' % inside


if __name__ == '__main__':
    if len(sys.argv) < 3:
        sys.exit(__doc__)
    main(*sys.argv[1:])
