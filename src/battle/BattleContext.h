// What all units of a battle share: step length, random numbers and the player's input.
#pragma once

#include "core/Random.h"
#include "engine/scene/Geometry.h"

#include <optional>

namespace lantern {

struct BattleContext
{
    // Fixed simulation step, independent of the frame rate: the same seed gives the same fight everywhere.
    static constexpr float StepSeconds = 1.0f / 60;

    struct Ray
    {
        Vec3 origin;
        Vec3 direction;
    };

    Random random{1};
    Random cosmeticRandom{1}; // for visuals only, which must not change the outcome
    Vec2 joystick;            // where the player steers the party; zero: it goes by itself
    std::optional<Ray> touch; // through the point that was tapped, until the next step
};

} // namespace lantern
