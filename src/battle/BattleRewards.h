// Rewards of battles and sweeps: amounts, and functions that grant them.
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

// Gold, experience or breakthrough stones for one enemy; for the world boss the total, by damage.
std::int64_t ComputeDungeonReward(const PlayerData& player, BattleType type, int stage, double damage = 0);
// For `count` victories.
std::int64_t GetDailyDungeonReward(const PlayerData& player, int count);
std::int64_t GetBossRaidReward(const PlayerData& player, int count);
std::int64_t GetGuildBossReward(const PlayerData& player, int count);

std::int64_t GetArenaReward(const PlayerData& player, BattleType arena, bool bWin); // by the player's tier
std::int64_t GetDailyDungeonTarget(const PlayerData& player);                       // enemy level

// --- granting ---

// Elo rating: updates the player's rating and returns the change.
int ApplyArenaRatingChange(PlayerData& player, BattleType arena, bool bWin, std::int64_t opponentRating);
// Draws heroes, pets or figures for `count` clears.
SummonResultList GrantTreasureReward(DrawTransaction& draw, PlayerData& player, const DungeonInfo& dungeon, int stage,
                                     int count);
// Adds copies of the stage's relic.
void AddRelicExp(PlayerData& player, int stage, int count);

// These also take `count` tickets, and save. `day` is that on which the match began, see SpendDailyTickets.
Task<> GrantDailyDungeonRewardAsync(PlayerData& player, std::int64_t amount, int count, int day);
Task<> GrantBossRaidRewardAsync(PlayerData& player, std::int64_t amount, int count, int day);
// False, and no reward, if the player has left the guild.
Task<bool> GrantGuildDungeonRewardAsync(PlayerData& player, std::int64_t amount, int count);

} // namespace lantern
