// What a fight must know of a figure that it never sees: how long its clips are and how much room it takes.
#pragma once

#include "core/BattleTypes.h"

#include <array>
#include <string_view>

namespace lantern {

struct ModelInfo
{
    EnumArray<AnimState, float> clipSeconds{1.6f, 0.5f, 0.3f, 1.6f, 1, 0.8f, 0.6f, 0.9f, 1, 1, 1};
    float width = 1; // of its body at scale 1, in world units
    float height = 1.9f;

    float GetClipSeconds(AnimState state) const { return clipSeconds[state]; }
};

const ModelInfo& GetModelInfo(std::string_view model);

} // namespace lantern
