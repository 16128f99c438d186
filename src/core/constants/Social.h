// Constants of arena, guild and chat.
#pragma once

#include "core/constants/Time.h"

#include <array>
#include <cstdint>
#include <string_view>

namespace lantern::GameConstants {

inline constexpr int ArenaRatingStake = 60; // K-factor of the Elo rating
inline constexpr int ArenaRatingWindow = 300;
inline constexpr std::array TierThresholds = {0,    100,  300,  600,  1000, 1500, 2000, 2500, 3000, 3500,
                                              4000, 4500, 5000, 5500, 6000, 6500, 7000, 8000, 9000, 10000};
inline constexpr int TopTier = static_cast<int>(TierThresholds.size());
inline constexpr std::array RankingRewardTable = {5000, 4500, 4000, 3500, 3200, 2900, 2600, 2300, 2000};
inline constexpr int GuildCreateCost = 30000;
inline constexpr int GuildMarkCount = 7;
inline constexpr int GuildAttendReward = 500; // of coins, experience and rating each
inline constexpr int GuildLevelLimit = 10;
inline constexpr int GuildExpStep = 10000; // experience for the next level, times the current level
// Points that a member can add to the guild's rating in a week. Attendance, wars and boss fights usually give 20,000,
// or 40,000 to the strongest players; only saved-up tickets give more.
inline constexpr std::int64_t GuildWeeklyRatingLimit = 75000;
inline constexpr int GuildWarSlotCount = 10;
inline constexpr int MasterAbsenceSeconds = 7 * SecondsPerDay; // after which a master can be replaced
inline constexpr int ChatBlockLimit = 20;
inline constexpr std::string_view DefaultNickName = "No Name";

} // namespace lantern::GameConstants
