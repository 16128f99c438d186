// Rewards for the best result in the dungeons without tickets: training, touch, avoid.
#pragma once

#include "core/StatTypes.h"
#include "player/shared/RewardTrack.h"

namespace lantern {

// The most damage in one training battle. It runs for the whole life of the player.
class TrainingRewardTrack final : public RewardTrack
{
public:
    explicit TrainingRewardTrack(PlayerData& player);
    void Init() { Reset(); }

    GrowStatType GetNextTrainingStat() const; // they are raised in turn
    bool CanTrain() const;                    // and the next level can be paid

protected:
    double GetNextTarget(double target) const override;
};

// The most kills of the day.
class TouchRewardTrack final : public RewardTrack
{
public:
    explicit TouchRewardTrack(PlayerData& player);
    void Init() { Reset(); }
};

// The longest time of the day, in seconds, and the clovers that were picked up.
class AvoidDungeonRecord final : public RewardTrack
{
public:
    explicit AvoidDungeonRecord(PlayerData& player);
    void Init() { Reset(); }
    void Reset();

    double GetBestTime() const { return GetDamageMax(); }
    void SetBestTime(double seconds) { SetDamageMax(seconds); }
    int GetCloverGet() const { return m_cloverGet; }
    void SetCloverGet(int clovers) { m_cloverGet = clovers; }

    void VisitFields(DocumentFields& fields);

private:
    int m_cloverGet = 0;
};

} // namespace lantern
