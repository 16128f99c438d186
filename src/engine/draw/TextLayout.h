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
    float outline = 0;     // width of the dark edge
    float width = 0;       // lines break here; 0 for a single line as long as it gets
    float lineSpacing = 1; // in parts of the usual height
    TextAlign align = TextAlign::Left;
    bool tags = true; // <color=...> and <size=...> are obeyed; other people's words are laid out without

    bool operator==(const TextStyle&) const = default;
};

struct TextLayout
{
    struct Glyph
    {
        Texture* texture;
        Box place;  // from the upper left corner of the text, y upwards (so below 0)
        Box pixels; // in the texture, 0 to 1, upper left corner first
        Colour colour;
    };
    std::vector<Glyph> glyphs;
    Vec2 size;
    int lineCount = 0;
};

// Lays out a text in the fonts of the current language; texts that no font has show a box.
TextLayout LayoutText(std::string_view text, const TextStyle& style);

} // namespace lantern
