"""Reads the recipe lists and SVG files in assets/art."""
import xml.etree.ElementTree as ET
from pathlib import Path

ART = Path(__file__).resolve().parents[2] / 'assets' / 'art'


def lines(name):
    """The lines of a text file, without comments and empty ones."""
    with open(ART / name, encoding='utf-8') as file:
        return [line.rstrip() for line in file if line.strip() and line[0] != '#']


def drawings_of(name):
    """The root of an SVG file, whose groups are drawings with an id. The tags have no namespace."""
    root = ET.parse(ART / name).getroot()
    for element in root.iter():
        element.tag = element.tag.rpartition('}')[2]
    return root
