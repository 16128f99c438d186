// Progress in the tutorial ("guide"): 81 tasks in a fixed order. Also selects what its panel in the lobby shows: the
// tutorial, then the story, then endless missions.
#pragma once

#include "core/FeatureTypes.h"
#include "core/Reward.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"
#include "player/shared/SteppedProgress.h"

#include <cstdint>

namespace lantern {

class GuideRow;

// The current task.
class GuideMissionProgress
{
public:
    int GetId() const { return m_id; }
    void SetId(int id); // also resets the progress
    const GuideRow& GetRow() const { return *m_row; }
    std::int64_t GetCount() const { return m_progress; }
    void Set(int id, std::int64_t progress);
    bool IsComplete() const;

    StepChange AddProgress(GuideProgressType kind, std::int64_t count);
    void Receive(RewardList& rewards) const;

private:
    int m_id = 0;
    std::int64_t m_progress = 0;
    const GuideRow* m_row = nullptr;
};

class GuideProgress : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Reset();

    GuideState GetState() const { return m_eState; } // what the panel shows; not saved
    const GuideMissionProgress& GetCurrent() const { return m_current; }
    bool IsCurrentComplete() const { return m_current.IsComplete(); }
    bool IsAtFirstStep() const;              // no enemies yet
    bool GetHide() const { return m_bHide; } // the panel is collapsed
    void SetHide(bool bHide) { m_bHide = bHide; }
    void ToggleHideAsync();

    // Reports an event that a task may count. For states, such as levels, `count` is the new value.
    void AddProgress(GuideProgressType kind, std::int64_t count);
    // Opens the dialogue of the task, and counts what the player has already reached. Called again after each restart,
    // which counts nothing twice.
    void StartCurrentGuide();
    // Claims the reward and starts the next task.
    void Receive(RewardList& rewards);
    // Selects what the panel shows. Called after loading and after each claimed reward.
    void Advance();

    void VisitFields(DocumentFields& document);

private:
    // What the player had reached before the task began: 1 for an action that was done before; 0 if no such thing
    // counts.
    std::int64_t FindReached(GuideProgressType kind) const;

    GuideState m_eState = GuideState::NONE;
    GuideMissionProgress m_current;
    bool m_bHide = false;
};

} // namespace lantern
