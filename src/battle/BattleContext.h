// Shared state of all units of a battle: fixed timestep, random number generators and the player's input.
#pragma once

#include "core/Random.h"
#include "engine/scene/Geometry.h"

#include <optional>

namespace lantern {

struct BattleContext
{
    // Fixed timestep, independent of the frame rate: the same seed always gives the same battle.
    static constexpr float StepSeconds = 1.0f / 60;

    struct Ray
    {
        Vec3 origin;
        Vec3 direction;
    };

    Random random{1};
    Random cosmeticRandom{1}; // for visuals, which must not change the outcome
    Vec2 joystick;            // movement direction of the party; zero: it moves automatically
    std::optional<Ray> touch; // tapped point as a ray, until the next step
};

} // namespace lantern
