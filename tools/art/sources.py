"""Where the sources of the art lie, and how its lists and drawings are read."""
import xml.etree.ElementTree as ET
from pathlib import Path

ART = Path(__file__).resolve().parents[2] / 'assets' / 'art'


def lines(name):
    """The lines of a list, without comments and empty ones."""
    with open(ART / name, encoding='utf-8') as file:
        return [line.rstrip() for line in file if line.strip() and line[0] != '#']


def drawings_of(name):
    """The drawings of an SVG file: its groups, each with an id. The namespace is dropped from the tags."""
    root = ET.parse(ART / name).getroot()
    for element in root.iter():
        element.tag = element.tag.rpartition('}')[2]
    return root
