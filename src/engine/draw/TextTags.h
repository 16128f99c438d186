// Takes the tags out of a text: <color=#00ffff>, <color=red> and <size=36>, each until its end tag.
#pragma once

#include "engine/scene/Geometry.h"

#include <string>
#include <string_view>
#include <vector>

namespace lantern {

struct TextSpan
{
    size_t begin = 0; // its first letter; it reaches to the next span
    float size = 0;
    Colour colour;
};

// Without `tags` they are letters like all others. What is no tag that we know stays in the text.
void ReadTags(std::string_view text, float size, bool tags, std::u32string& letters, std::vector<TextSpan>& spans);

} // namespace lantern
