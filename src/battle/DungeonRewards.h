// What the twelve dungeons of the list pay, for a battle or for clearing them quickly with tickets.
#pragma once

#include "battle/BattleHost.h"

namespace lantern {

class PlayerData;
struct DungeonInfo;

// Gives the rewards of so many clears, and notes them in the result.
void PayDungeon(PlayerData& player, const DungeonInfo& dungeon, BattleResult& result, int count);
// Counts them: tasks, the best result, tickets. Then everything is saved.
Task<> BookDungeonAsync(PlayerData& player, const DungeonInfo& dungeon, const BattleResult& result, int count);

// Clears the selected stage as often as there are tickets for, as well as the player has ever done it.
Task<BattleResult> SweepDungeonAsync(PlayerData& player, BattleType type, int count);

} // namespace lantern
