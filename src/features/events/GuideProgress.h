// The guide of a new player: 81 steps in a row, each asking for one thing. After it the same panel of the lobby shows
// the story and the endless missions; this record says which of the three it is.
#pragma once

#include "core/FeatureTypes.h"
#include "core/Reward.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"
#include "player/shared/SteppedProgress.h"

#include <cstdint>
#include <optional>

namespace lantern {

class GuideRow;

// The step that is asked for now.
class GuideMissionProgress
{
public:
    int GetId() const { return m_id; }
    void SetId(int id); // and its progress to 0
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

    GuideState GetState() const { return m_eState; }
    const GuideMissionProgress& GetCurrent() const { return m_current; }
    bool IsCurrentComplete() const { return m_current.IsComplete(); }
    bool IsAtFirstStep() const;              // no enemies yet
    bool GetHide() const { return m_bHide; } // the panel is pushed aside
    void SetHide(bool bHide) { m_bHide = bHide; }
    void ToggleHideAsync();

    // Something happened that a step may ask for. States, such as levels, are reported as they are now.
    void AddProgress(GuideProgressType kind, std::int64_t count);
    // Opens the dialogue of the step and looks at what the player has reached before.
    void StartCurrentGuide();
    // Takes the reward and goes on to the next step.
    void Receive(RewardList& rewards);
    // Chooses what the panel shows: called whenever something was paid there.
    void Advance();

    void VisitFields(DocumentFields& document);

private:
    std::optional<std::int64_t> FindReached(GuideProgressType kind) const;

    GuideState m_eState = GuideState::NONE;
    GuideMissionProgress m_current;
    bool m_bHide = false;
};

} // namespace lantern
