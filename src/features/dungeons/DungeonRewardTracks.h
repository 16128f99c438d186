// Reward tracks for the best results in the training, the tap hunt ("touch") and the dodge run ("avoid").
#pragma once

#include "core/StatTypes.h"
#include "player/shared/RewardTrack.h"

namespace lantern {

// For the most damage in one training battle. It is never reset.
class TrainingRewardTrack final : public RewardTrack
{
public:
    explicit TrainingRewardTrack(PlayerData& player);
    void Init() { Reset(); }

    GrowStatType GetNextTrainingStat() const; // training stats are raised in turn
    bool CanTrain() const;                    // unlocked and affordable

protected:
    double GetNextTarget(double target) const override;
};

// For the most kills of the day.
class TouchRewardTrack final : public RewardTrack
{
public:
    explicit TouchRewardTrack(PlayerData& player);
    void Init() { Reset(); }
};

// For the longest run of the day, in seconds. Also counts the clovers collected today.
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
