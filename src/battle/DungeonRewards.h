// Grants the rewards of ticket dungeons, for battles and sweeps.
#pragma once

#include "battle/BattleHost.h"

namespace lantern {

class PlayerData;
struct DungeonInfo;

// Grants the rewards of `count` clears and stores them in `result`; updates progress, best result and tickets, and
// saves. Rewards of heroes, pets and figures are a DrawTransaction.
Task<> GrantDungeonRewardsAsync(PlayerData& player, const DungeonInfo& dungeon, BattleResult& result, int count);

// Sweep: clears the selected stage `count` times without a battle, with the player's best result.
Task<BattleResult> SweepDungeonAsync(PlayerData& player, BattleType type, int count);

} // namespace lantern
