// Fighters may stand nearer to each other than they are wide. On the screen they make room, so that every face can be
// seen; where they really are stays the battle's business.
#pragma once

#include "engine/scene/Geometry.h"

#include <span>

namespace lantern {

struct Elbows
{
    Vec3 place;  // in the battle
    Vec3* shift; // of what is seen, kept from frame to frame
};

void MakeRoom(std::span<const Elbows> fighters, float seconds);

} // namespace lantern
