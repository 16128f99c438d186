/*
 * Computes what kills on a stage yield, from the stage number and the player's bonuses.
 * ComputeStageIncome gives gold and experience; ComputeStageRewards adds the drops to it, and
 * ComputeStageGold takes only its gold, for the best stage. The player is only read, so crediting
 * the result is up to the caller.
 */
#include "player/StageRewards.h"

#include "core/Random.h"
#include "features/growth/GrowStatData.h"
#include "features/growth/RelicCollection.h"
#include "features/shop/AdBuffState.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

namespace lantern {

namespace {

constexpr float CrystalRate = 2.5f; // drop chance for each kill, in per cent
constexpr float CloverRate = 3.75f;

// Percentages are added, not multiplied with each other. The advert buff counts only while it is
// active, the start bonus in either case.
double SumBonus(const PlayerData& player, AdBuffType buff, std::initializer_list<GrowStatType> stats,
                std::initializer_list<RelicEffectType> relics)
{
    double bonus = player.AdBuffs().IsActive(buff) ? player.AdBuffs().GetBonusPercent(buff) : 0;
    for (const GrowStatType stat : stats)
        bonus += player.GrowStats().GetStatBonus(stat);
    for (const RelicEffectType relic : relics)
        bonus += player.Relics().SumRelicValue(relic);
    return bonus + player.AdBuffs().GetStartBonusPercent();
}

// The amount for one kill is raised to at least 1 before the bonus, so stage 0 still pays gold.
// Rounding comes after multiplying by the kills, which keeps fractions from being lost at each
// kill. Stage 50 with a bonus of 20 per cent and 10 kills: 50 * 200 = 10000 gold a kill, 12000
// with the bonus, 120000 in all.
double ComputeIncome(double perKill, double bonus, std::int64_t kills)
{
    perKill = std::max(1.0, perKill);
    return std::round((perKill + perKill * bonus * 0.01) * static_cast<double>(kills));
}

double RollDrops(std::int64_t kills, float rate)
{
    if (kills >= 100)
        return std::floor(static_cast<float>(kills) * (rate / 100));
    double drops = 0;
    for (std::int64_t kill = 0; kill < kills; ++kill)
        drops += Random::Get().NextPercent() < rate;
    return drops;
}

} // namespace

double GetGoldBonusPercent(const PlayerData& player)
{
    return SumBonus(player, AdBuffType::GOLD,
                    {GrowStatType::GOLD_WORLDBOSS, GrowStatType::GOLD_TRAINING, GrowStatType::GOLD_EMBLEM},
                    {RelicEffectType::GOLD_UP, RelicEffectType::GOLD_UP2});
}

double GetExpBonusPercent(const PlayerData& player)
{
    return SumBonus(player, AdBuffType::EXP,
                    {GrowStatType::EXP_WORLDBOSS, GrowStatType::EXP_TRAINING, GrowStatType::EXP_EMBLEM},
                    {RelicEffectType::EXP_UP, RelicEffectType::EXP_UP2});
}

StageRewards ComputeStageIncome(const PlayerData& player, std::int64_t kills, std::int64_t stage)
{
    return {.gold = ComputeIncome(static_cast<double>(stage) * 200, GetGoldBonusPercent(player), kills),
            .exp = ComputeIncome(static_cast<double>(stage) + 1000, GetExpBonusPercent(player), kills)};
}

// Crystals and clovers are rolled independently, so one kill can drop both. The bonuses for gold
// and experience don't affect them.
StageRewards ComputeStageRewards(const PlayerData& player, std::int64_t kills, std::int64_t stage)
{
    StageRewards rewards = ComputeStageIncome(player, kills, stage);
    rewards.crystal = RollDrops(kills, CrystalRate);
    rewards.cloverDrop = RollDrops(kills, CloverRate);
    return rewards;
}

// The income is already rounded, so the cast drops no fraction.
std::int64_t ComputeStageGold(const PlayerData& player, std::int64_t kills)
{
    return static_cast<std::int64_t>(ComputeStageIncome(player, kills, player.Profile().GetStageBest()).gold);
}

} // namespace lantern
