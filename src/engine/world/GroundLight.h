// What lies below everybody: their shadow, and the light of their lantern on the ground.
#pragma once

#include "engine/draw/Painter.h"

namespace lantern {

// For a painter that measures the ground in units of the world, from the feet.
void DrawShadow(Painter& painter, float size, float opacity);
void DrawLanternLight(Painter& painter, float size, float opacity);

} // namespace lantern
