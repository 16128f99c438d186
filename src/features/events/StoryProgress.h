// The story: tasks that unlock with the player's best stage, after the tutorial (GuideProgress).
#pragma once

#include "core/FeatureTypes.h"
#include "core/Reward.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"
#include "player/shared/RecordList.h"
#include "player/shared/SteppedProgress.h"

#include <cstdint>

namespace lantern {

class StoryRow;

class StoryStepState
{
public:
    void Init(const StoryRow& row);

    int GetId() const;
    const StoryRow& GetRow() const { return *m_row; }
    std::int64_t GetProgress() const { return m_progress; }
    void SetProgress(std::int64_t progress) { m_progress = progress; }
    bool IsReceived() const { return m_bReceived; }
    void SetReceived(bool bReceived) { m_bReceived = bReceived; }
    bool IsCompleted() const;

    StepChange AddProgress(StoryProgressType kind, std::int64_t count);
    void CollectReward(RewardList& rewards) const;

    void VisitFields(DocumentFields& fields);

private:
    const StoryRow* m_row = nullptr;
    std::int64_t m_progress = 0;
    bool m_bReceived = false;
};

class StoryProgress : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Init();

    const StoryStepState* GetCurrent() const { return m_current; } // null when no step is unlocked
    void SelectCurrent();
    bool IsCurrentComplete() const;

    // Reports an event that a step may count. For states, such as levels, `count` is the new value.
    void AddProgress(StoryProgressType kind, std::int64_t count);
    // Opens the dialogue of the step, and counts what the player has already reached. Also called after each restart.
    void CheckStory();
    void Receive(RewardList& rewards);

    void VisitFields(DocumentFields& document) { document.Each("Story", m_steps); }

private:
    std::int64_t FindReached(StoryProgressType kind) const; // as in GuideProgress

    RecordList<StoryStepState> m_steps;
    StoryStepState* m_current = nullptr;
};

} // namespace lantern
