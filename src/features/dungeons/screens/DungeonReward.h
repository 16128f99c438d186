// Rewards of dungeons that give a single kind of item: relics, totems or ifrit stones.
#pragma once

#include <cstdint>

namespace lantern {

class UIPopupSummonItem;
struct DungeonInfo;

// Shows the reward on a card. Returns the amount for one victory.
std::int64_t ShowDungeonReward(UIPopupSummonItem& card, const DungeonInfo& dungeon, int stage);

} // namespace lantern
