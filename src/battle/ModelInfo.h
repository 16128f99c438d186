// Size and clip lengths of the character models, for the simulation.
#pragma once

#include "core/BattleTypes.h"

#include <string_view>

namespace lantern {

struct ModelInfo
{
    float width = 1; // of the body, in world units
    float height = 2;
    EnumArray<AnimState, float> clipSeconds{};
};

// By the model name in the tables. Unknown models have the values of a default hero.
const ModelInfo& GetModelInfo(std::string_view model);
std::string_view GetClipName(AnimState state, int variant = 0); // the trainer has five variants for DAMAGE, 1 to 5

} // namespace lantern
