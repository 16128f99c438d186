// What kills in the lobby's battle are worth to this player. Time away, clovers and many rewards are paid by it too.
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

// Per cent that everything together adds.
double GetGoldBonusPercent(const PlayerData& player);
double GetExpBonusPercent(const PlayerData& player);

// Gold and experience for so many kills on a stage, without what is found by luck.
StageRewards ComputeStageIncome(const PlayerData& player, std::int64_t kills, std::int64_t stage);
// The same with crystals and clovers: many kills bring the average, a few are drawn one by one.
StageRewards ComputeStageRewards(const PlayerData& player, std::int64_t kills, std::int64_t stage);

// Gold of the best stage: rewards that are paid "as so many kills".
std::int64_t ComputeStageGold(const PlayerData& player, std::int64_t kills);

} // namespace lantern
