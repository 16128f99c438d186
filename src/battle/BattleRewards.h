// What battles pay, and what sweeps pay in their place.
#pragma once

#include "core/BattleTypes.h"
#include "engine/async/Task.h"
#include "player/shared/SummonResult.h"

#include <cstdint>

namespace lantern {

class DrawTransaction;
class PlayerData;
struct DungeonInfo;

// --- amounts ---

// Gold, experience and break-through stones for one enemy; of the world boss everything, by the damage that it took.
std::int64_t ComputeDungeonReward(const PlayerData& player, BattleType type, int stage, double damage = 0);
std::int64_t GetDailyDungeonReward(const PlayerData& player, int count);
std::int64_t GetBossRaidReward(const PlayerData& player, int count);
std::int64_t GetGuildBossReward(const PlayerData& player, int count);
std::int64_t GetArenaReward(const PlayerData& player, BattleType arena, bool bWin); // by the tier reached
std::int64_t GetDailyDungeonTarget(const PlayerData& player);                       // level of its enemies

// --- what becomes the player's ---

// A match changes the rating by what was to be expected of it. The result is the change.
int ApplyArenaRatingChange(PlayerData& player, BattleType arena, bool bWin, std::int64_t opponentRating);
// Heroes, pets or figures of so many clears.
SummonResultList GrantTreasureReward(DrawTransaction& draw, PlayerData& player, const DungeonInfo& dungeon, int stage,
                                     int count);
void AddRelicExp(PlayerData& player, int stage, int count);

Task<> GrantDailyDungeonRewardAsync(PlayerData& player, std::int64_t amount, int count);
Task<> GrantBossRaidRewardAsync(PlayerData& player, std::int64_t amount, int count);
// False when the player is in no guild any more: then nothing was paid. `week` is that of the battle; what is paid
// after its end counts for no ranking.
Task<bool> GrantGuildDungeonRewardAsync(PlayerData& player, std::int64_t amount, int count, int week);

} // namespace lantern
