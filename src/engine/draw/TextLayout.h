// Text layout: breaks a text into lines and positioned glyphs, which can be drawn in every frame.
#pragma once

#include "engine/scene/Geometry.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace lantern {

class Texture;

enum class TextAlign
{
    Left,
    Centre,
    Right
};

struct TextStyle
{
    float size = 30;       // font size in canvas units
    float outline = 0;     // width of the outline
    float width = 0;       // at which lines are wrapped; 0: not at all
    Vec2 shrinkToFit;      // reduces the font size until the text fits; a side of 0 is unlimited
    bool ellipsis = false; // a single line, which ends in "…" if it is longer than `width`
    float lineSpacing = 1; // factor
    TextAlign align = TextAlign::Left;
    bool parseTags = true; // see TextTags.h; off for texts of other players
    bool heavy = false;    // extra bold, for titles and large numbers
    Colour outlineColour{0.122f, 0.086f, 0.22f, 1};

    bool operator==(const TextStyle&) const = default;
};

struct TextLayout
{
    struct Glyph
    {
        Texture* texture;
        Box box; // from the upper left corner of the text, y upwards (so below 0)
        Box uv;  // texture coordinates, 0 to 1, from the upper left corner
        Colour colour;
        bool keepsColour; // isn't tinted: outlines, and glyphs whose colour comes from a tag
    };
    std::vector<Glyph> glyphs; // all outlines first, so that none covers a neighbour
    Vec2 size;                 // width of the longest line, and height of all lines
    int lineCount = 0;
    float fontSize = 0; // after shrinkToFit

    // False once the window, the language or the fonts have changed: the text has to be laid out again.
    bool IsCurrent() const;
    unsigned generation = 0;
};

// Lines are aligned with the longest one.
TextLayout LayoutText(std::string_view text, const TextStyle& style);
void LayoutText(std::string_view text, const TextStyle& style, TextLayout& layout); // reuses the layout's memory

// The size of the layout.
Vec2 MeasureText(std::string_view text, const TextStyle& style);

} // namespace lantern
