// An image on a texture, usually a section of an atlas page.
#pragma once

#include "engine/scene/Geometry.h"

#include <string>

namespace lantern {

class Texture;

struct Sprite
{
    std::string name;
    Texture* texture = nullptr;
    Vec2 size;   // untrimmed, in canvas units
    Box trimmed; // the trimmed rectangle within it, from the lower left corner
    Box uv;      // texture coordinates of the trimmed rectangle, 0 to 1, from the upper left corner
    // Nine-slice: widths of the edges that keep their size when the sprite is stretched.
    struct Insets
    {
        float left = 0;
        float right = 0;
        float top = 0;
        float bottom = 0;
        bool operator==(const Insets&) const = default;
    } insets;
};

} // namespace lantern
