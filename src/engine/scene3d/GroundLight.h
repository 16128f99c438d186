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

// Around the origin, where the model's feet are. `scale`: world units per unit of its drawings.
void DrawShadow(Painter& painter, float scale, float opacity);
void DrawLanternLight(Painter& painter, LanternLight light, float scale, float opacity);

} // namespace lantern
