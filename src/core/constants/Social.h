// Arena, guild and chat.
#pragma once

#include "core/constants/Time.h"

#include <array>
#include <cstdint>
#include <string_view>

namespace lantern::GameConstants {

inline constexpr int ArenaRatingStake = 60; // more can't be won in a match
inline constexpr int ArenaRatingWindow = 300;
inline constexpr std::array TierThresholds = {0,    100,  300,  600,  1000, 1500, 2000, 2500, 3000, 3500,
                                              4000, 4500, 5000, 5500, 6000, 6500, 7000, 8000, 9000, 10000};
inline constexpr int TopTier = static_cast<int>(TierThresholds.size());
inline constexpr std::array RankingRewardTable = {5000, 4500, 4000, 3500, 3200, 2900, 2600, 2300, 2000};
inline constexpr int GuildCreateCost = 30000;
inline constexpr int GuildMarkCount = 7;
inline constexpr int GuildAttendReward = 500; // coins, experience and rating alike
inline constexpr int GuildLevelLimit = 10;
inline constexpr int GuildExpStep = 10000; // experience that takes a guild to the next level, for each of its levels
// What a member can add to the guild's rating in a week. Visits, wars and boss fights bring 20,000 points, and 40,000
// to the strongest; only tickets that were saved up bring more.
inline constexpr std::int64_t GuildWeeklyRatingLimit = 75000;
inline constexpr int GuildWarSlotCount = 10;
inline constexpr int MasterAbsenceSeconds = 7 * SecondsPerDay; // a master who is away so long can be replaced
inline constexpr int ChatBlockLimit = 20;
inline constexpr std::string_view DefaultNickName = "No Name";

} // namespace lantern::GameConstants
