// The shadow below a figure, and the light of its lantern on the ground.
#pragma once

#include "engine/draw/Painter.h"

namespace lantern {

enum class LanternLight
{
    None,
    Warm,
    Red // of rivals
};

// For a painter that measures the ground in units of the world, from the feet.
void DrawShadow(Painter& painter, float size, float opacity);
void DrawLanternLight(Painter& painter, LanternLight light, float size, float opacity);

} // namespace lantern
