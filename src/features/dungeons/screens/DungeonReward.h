// The reward of dungeons that give one thing: relics, totems, ifrit stones.
#pragma once

#include <cstdint>

namespace lantern {

class UIPopupSummonItem;
struct DungeonInfo;

// Shows it on a card, and tells how much one victory brings.
std::int64_t ShowDungeonReward(UIPopupSummonItem& card, const DungeonInfo& dungeon, int stage);

} // namespace lantern
