// What the twelve dungeons of the list pay, for a battle or for clearing them quickly with tickets.
#pragma once

#include "battle/BattleHost.h"

namespace lantern {

class PlayerData;
struct DungeonInfo;

// Gives the rewards of so many clears, notes them in the result, and counts the clears: tasks, the best result,
// tickets. Heroes, pets and figures are drawn, see PlayerHost::DrawAsync.
Task<> PayDungeonAsync(PlayerData& player, const DungeonInfo& dungeon, BattleResult& result, int count);

// Clears the selected stage `count` times without a battle, with the player's best result.
Task<BattleResult> SweepDungeonAsync(PlayerData& player, BattleType type, int count);

} // namespace lantern
