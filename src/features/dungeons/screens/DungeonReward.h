// The reward of dungeons that give one thing: relics, totems, ifrit stones.
#pragma once

#include "core/BattleTypes.h"

#include <cstdint>

namespace lantern {

class UIPopupSummonItem;

// Shows it on a card, and tells how much one victory brings.
std::int64_t ShowDungeonReward(UIPopupSummonItem& card, BattleType type, int stage);

} // namespace lantern
