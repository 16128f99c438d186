// Parses the markup of texts: <color=#00ffff>, <color=red> and <size=36>, each until its end tag.
#pragma once

#include "engine/scene/Geometry.h"

#include <string>
#include <string_view>
#include <vector>

namespace lantern {

struct TextSpan
{
    size_t begin = 0; // its first character; it ends where the next span begins
    float size = 0;
    Colour colour;
};

// Returns the text without its tags, and a span for each change of style. <b> and <i> are removed but have no effect;
// unknown tags stay in the text. If `parseTags` is false, all tags stay.
void ReadTags(std::string_view text, float size, bool parseTags, std::u32string& characters,
              std::vector<TextSpan>& spans);

} // namespace lantern
