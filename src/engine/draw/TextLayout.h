// A text broken into lines and glyphs, ready to be drawn as often as one likes.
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
    float size = 30;       // height of the letters in canvas units
    float outline = 0;     // how far the dark edge reaches beyond the letters
    float width = 0;       // lines break here; 0 for a single line as long as it gets
    Vec2 shrinkToFit;      // letters get smaller until everything fits into it; a side of 0 has no end
    bool ellipsis = false; // a single line: dots take the place of what goes beyond the width
    float lineSpacing = 1; // in parts of the usual height
    TextAlign align = TextAlign::Left;
    bool tags = true;   // applies <color=...> and <size=...>; off for texts of other players
    bool heavy = false; // for titles and numbers that have to stand out
    Colour outlineColour{0.122f, 0.086f, 0.22f, 1};

    bool operator==(const TextStyle&) const = default;
};

struct TextLayout
{
    struct Glyph
    {
        Texture* texture;
        Box place; // from the upper left corner of the text, y upwards (so below 0)
        Box uv;    // in the texture, 0 to 1, upper left corner first
        Colour colour;
        bool keepsColour; // when the text is tinted: edges, and what a tag has coloured
    };
    std::vector<Glyph> glyphs; // all edges first, so that none covers its neighbour's letter
    Vec2 size;                 // of the longest line, and of all lines together
    int lineCount = 0;
    float fontSize = 0; // their size, smaller than the style's where the room asked for it

    // False once the window, the language or the fonts have changed: then lay out the text again.
    bool IsCurrent() const;
    unsigned generation = 0;
};

// Lays out a text in the fonts of the current language; letters that no font has show a box. Lines are aligned with the
// longest one.
TextLayout LayoutText(std::string_view text, const TextStyle& style);
void LayoutText(std::string_view text, const TextStyle& style, TextLayout& layout); // reuses its memory

// Only the size of the layout.
Vec2 MeasureText(std::string_view text, const TextStyle& style);

} // namespace lantern
