// The shadow of a model, and the light of its lantern on the ground.
#pragma once

#include "engine/draw/Painter.h"

namespace lantern {

enum class LanternLight
{
    None,
    Warm,
    Red // of opponents
};

// In units of the ground, from the feet.
void DrawShadow(Painter& painter, float size, float opacity);
void DrawLanternLight(Painter& painter, LanternLight light, float size, float opacity);

} // namespace lantern
