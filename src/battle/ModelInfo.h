// What the simulation needs to know of a model: the lengths of its clips, and its size.
#pragma once

#include "core/BattleTypes.h"

#include <string_view>

namespace lantern {

struct ModelInfo
{
    float width = 1; // of its body, in units of the world
    float height = 2;
    EnumArray<AnimState, float> clipSeconds{};
};

// By the model's name in the tables. Unknown models get the defaults of a hero.
const ModelInfo& GetModelInfo(std::string_view model);
std::string_view GetClipName(AnimState state, int variant = 0); // the trainer takes hits in five ways, 1 to 5

} // namespace lantern
