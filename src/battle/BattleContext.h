// What everybody in a fight shares: the length of a step, chance, and what the player's finger does.
#pragma once

#include "core/Random.h"
#include "engine/scene/Geometry.h"

#include <optional>

namespace lantern {

struct BattleContext
{
    // A fight always moves in steps of this length, however often it is drawn: the same seed gives the same fight
    // everywhere.
    static constexpr float StepSeconds = 1.0f / 60;

    struct Ray
    {
        Vec3 origin;
        Vec3 direction;
    };

    Random random{1};
    Random cosmeticRandom{1}; // for what is only seen: a window must not change a fight
    Vec2 joystick;            // where the player steers the party; zero: it goes by itself
    std::optional<Ray> touch; // through the point that was tapped, until the next step
};

} // namespace lantern
