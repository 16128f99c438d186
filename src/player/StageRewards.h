// Idle income: gold, experience and drops for kills in the lobby's battle. Offline rewards, clovers and stage gold use
// the same formulas.
#pragma once

#include <cstdint>

namespace lantern {

class PlayerData;

struct StageRewards
{
    double gold = 0;
    double exp = 0;
    double crystal = 0;
    double cloverDrop = 0;
};

// Sum of all bonuses, in per cent.
double GetGoldBonusPercent(const PlayerData& player);
double GetExpBonusPercent(const PlayerData& player);

// Gold and experience for kills on a stage, without random drops.
StageRewards ComputeStageIncome(const PlayerData& player, std::int64_t kills, std::int64_t stage);
// The same with drops of crystals and clovers: rolled for each kill, or the average for 100 kills and more.
StageRewards ComputeStageRewards(const PlayerData& player, std::int64_t kills, std::int64_t stage);

// Gold for kills on the best stage, for rewards of stage gold.
std::int64_t ComputeStageGold(const PlayerData& player, std::int64_t kills);

} // namespace lantern
