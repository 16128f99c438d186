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

// Returns the text without its tags, and a span for each change of style. Unknown tags stay in the text; without
// `tags`, all do.
void ReadTags(std::string_view text, float size, bool tags, std::u32string& characters, std::vector<TextSpan>& spans);

} // namespace lantern
