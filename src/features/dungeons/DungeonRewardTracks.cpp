/*
 * Sets up the reward tracks for training, the tap hunt and the dodge run. Each constructor hands
 * RewardTrack the first target, the goods, the reward per step and the stage that unlocks it.
 * Training replaces the rule for the next target and also picks the stat to raise next, while the
 * other two keep the base rule. The dodge run adds a clover count that is reset and visited along
 * with its track.
 */
#include "features/dungeons/DungeonRewardTracks.h"

#include "core/constants/Dungeons.h"
#include "core/constants/UnlockStages.h"
#include "features/growth/GrowStatData.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"

#include <cmath>

namespace lantern {

// --- training ---

TrainingRewardTrack::TrainingRewardTrack(PlayerData& player)
    : RewardTrack(player, {.firstTarget = 500000,
                           .goods = GoodsType::TRAINING,
                           .reward = GameConstants::TrainingStepReward,
                           .unlockStage = GameConstants::TrainingUnlockStage})
{
}

// Raises the target by 2.5 percent and cuts it down to a round number. For example, 512500 becomes
// 525312.5, is scaled down once to 52531.25, floored to 52531 and scaled back to 525310.
double TrainingRewardTrack::GetNextTarget(double target) const
{
    target *= 1.025;
    // Keeps five leading digits, by single steps of ten: targets are stored, and have to come out the same.
    int zeros = 0;
    // Counts how many divisions by ten bring the target down to 100000 or less. Targets that are
    // already that small are returned unrounded.
    for (double limit = 1e5; target > limit; limit *= 10)
        ++zeros;
    if (zeros == 0)
        return target;
    for (int digit = 0; digit < zeros; ++digit)
        target *= 0.1;
    target = std::floor(target);
    for (int digit = 0; digit < zeros; ++digit)
        target *= 10.0;
    return target;
}

// Attack is the yardstick: the first training row below its level comes next, and attack itself
// only when none lags behind. With attack at 5 and a later stat at 4, that stat is chosen; once
// all are at 5, attack goes to 6 and the others follow in table order.
GrowStatType TrainingRewardTrack::GetNextTrainingStat() const
{
    const GrowStatData& stats = Player().GrowStats();
    const std::int64_t first = stats.GetStatLevel(GrowStatType::ATTACK_TRAINING);
    for (const GrowStatRow& row : GetGrowStatRows())
        if (row.tab == GrowTabType::TRAINING && stats.GetStatLevel(row.stat) < first)
            return row.stat;
    return GrowStatType::ATTACK_TRAINING;
}

bool TrainingRewardTrack::CanTrain() const
{
    return Player().Profile().GetStageBest() >= GameConstants::TrainingUnlockStage &&
           Player().GrowStats().CanLevelUp(GetNextTrainingStat());
}

// --- touch ---

TouchRewardTrack::TouchRewardTrack(PlayerData& player)
    : RewardTrack(player, {.firstTarget = 1,
                           .goods = GoodsType::DAILY_DUNGEON_COIN,
                           .reward = GameConstants::TouchStepReward,
                           .unlockStage = GameConstants::DailyDungeonUnlockStage})
{
}

// --- avoid ---

AvoidDungeonRecord::AvoidDungeonRecord(PlayerData& player)
    : RewardTrack(player, {.firstTarget = 1,
                           .goods = GoodsType::DAILY_DUNGEON_COIN,
                           .reward = GameConstants::AvoidStepReward,
                           .unlockStage = GameConstants::TreasureCharUnlockStage})
{
}

// Init calls this version, so a fresh record starts without clovers too.
void AvoidDungeonRecord::Reset()
{
    RewardTrack::Reset();
    m_cloverGet = 0;
}

void AvoidDungeonRecord::VisitFields(DocumentFields& fields)
{
    RewardTrack::VisitFields(fields);
    fields.Required("CloverGet", m_cloverGet);
}

} // namespace lantern
