// Endless missions, which the task panel of the lobby shows when tutorial and story have nothing to do.
#pragma once

#include "core/FeatureTypes.h"
#include "core/Reward.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"
#include "player/shared/SteppedProgress.h"

#include <cstdint>
#include <string>

namespace lantern {

class MissionRow;

class GuideMissionState
{
public:
    void Reset();

    int GetId() const { return m_id; }
    void SetId(int id);                               // falls back to the first mission for an unknown id
    std::int64_t GetStage() const { return m_stage; } // goal of this round's stage mission
    void SetStage(std::int64_t stage) { m_stage = stage; }
    std::int64_t GetProgress() const { return m_progress; }
    void SetProgress(std::int64_t progress) { m_progress = progress; }

    MissionProgressType GetKind() const;
    std::int64_t GetGoal() const;
    bool IsComplete() const { return m_progress >= GetGoal(); }
    std::string GetTitle() const;

    StepChange AddProgress(MissionProgressType kind, std::int64_t count);
    void NextMission();

private:
    int m_id = 0;
    std::int64_t m_stage = 0;
    std::int64_t m_progress = 0;
    const MissionRow* m_row = nullptr;
};

class GuideMissionTracker : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Reset() { m_current.Reset(); }

    const GuideMissionState& GetCurrent() const { return m_current; }
    bool IsComplete() const { return m_current.IsComplete(); }

    void AddGuideProgress(MissionProgressType kind, std::int64_t count); // counts only while missions are shown
    void SyncStage();                                                    // counts the best stage so far
    void Receive(RewardList& rewards);

    void VisitFields(DocumentFields& document);

private:
    bool IsShown() const;

    GuideMissionState m_current;
};

} // namespace lantern
