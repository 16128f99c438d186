/*
 * Runs the endless missions. GuideMissionState holds the current mission and walks the table by
 * id, starting over with a higher stage goal at the end. GuideMissionTracker feeds it progress
 * while the guide is in its MISSION state, pays the reward and moves on. The guide's state decides
 * whether anything counts, so Receive goes back to GuideProgress after each claim.
 */
#include "features/events/GuideMissionTracker.h"

#include "core/constants/Events.h"
#include "core/constants/UnlockStages.h"
#include "core/GameNumber.h"
#include "features/events/GuideProgress.h"
#include "features/events/QuestProgressBook.h"
#include "features/events/StoryProgress.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"

namespace lantern {

namespace {

constexpr std::int64_t FirstStage = 160;
// The stage goal grows by this each round: 160, 220, 280 and so on.
constexpr std::int64_t StagesPerRound = 60;

} // namespace

void GuideMissionState::Reset()
{
    SetId(GameConstants::FirstGuideMissionId);
    m_stage = FirstStage;
    m_progress = 0;
}

void GuideMissionState::SetId(int id)
{
    m_row = Tables().GetMission(id);
    // Changes id together with the row, so that m_id names the mission in use. The progress is
    // left alone; NextMission resets it.
    if (!m_row)
        m_row = Tables().GetMission(id = GameConstants::FirstGuideMissionId);
    m_id = id;
}

MissionProgressType GuideMissionState::GetKind() const
{
    return m_row ? m_row->GetProgressType() : MissionProgressType::NONE;
}

std::int64_t GuideMissionState::GetGoal() const
{
    // A stage mission takes its goal from the round, not from the table. Without a row the round's
    // goal serves as well.
    return GetKind() == MissionProgressType::STAGE || !m_row ? m_stage : m_row->GetProgress();
}

std::string GuideMissionState::GetTitle() const
{
    return GetKind() == MissionProgressType::STAGE ? GameUtil::Format(GetText(m_id), m_stage) : GetText(m_id);
}

StepChange GuideMissionState::AddProgress(MissionProgressType kind, std::int64_t count)
{
    if (kind != GetKind())
        return {};
    // A stage is a state, so the new value replaces the old one; other kinds add up.
    const bool bState = kind == MissionProgressType::STAGE;
    return ReportProgress(m_progress, GetGoal(), count, bState ? ProgressMode::Replace : ProgressMode::Add);
}

void GuideMissionState::NextMission()
{
    const MissionRow* next = Tables().GetMission(m_id + 1);
    // Skips the mission to summon pets, and starts a new round, while pets are locked.
    const bool bTooEarly = next && next->GetProgressType() == MissionProgressType::PET_SUMMON &&
                           m_stage - StagesPerRound < GameConstants::PetUnlockStage;
    if (next && !bTooEarly) {
        SetId(m_id + 1);
    } else {
        // Also reached after the last mission, when the table has no next row.
        SetId(GameConstants::FirstGuideMissionId);
        m_stage += StagesPerRound;
    }
    m_progress = 0;
}

bool GuideMissionTracker::IsShown() const
{
    return Player().Guide().GetState() == GuideState::MISSION;
}

void GuideMissionTracker::AddGuideProgress(MissionProgressType kind, std::int64_t count)
{
    if (!IsShown())
        return;
    const StepChange change = m_current.AddProgress(kind, count);
    Host().RefreshLobby(LobbyPart::GUIDE);
    // Saves only on completion, not for each counted step.
    if (change.bCompleted)
        Host().SaveInBackground();
}

void GuideMissionTracker::SyncStage()
{
    AddGuideProgress(MissionProgressType::STAGE, Player().Profile().GetStageBest());
}

void GuideMissionTracker::Receive(RewardList& rewards)
{
    if (!IsShown() || !IsComplete())
        return;
    rewards.emplace_back(GoodsType::CRYSTAL, GameConstants::GuideMissionCrystalReward);
    // The next mission has to be in place before Advance, which calls SyncStage: a new stage
    // mission then counts the best stage at once.
    m_current.NextMission();
    Player().Guide().Advance();
    Player().Story().CheckStory();
    Player().Quests().AddQuestProgress(QuestProgressKind::REPEAT_MISSION_CLEAR, 1);
}

void GuideMissionTracker::VisitFields(DocumentFields& document)
{
    document.Map("Mission", [this](DocumentFields& fields) {
        fields.Required("ID", m_current.GetId(), [this](int id) { m_current.SetId(id); });
        fields.Required("Stage", m_current.GetStage(), [this](std::int64_t stage) { m_current.SetStage(stage); });
        fields.Required("Progress", m_current.GetProgress(),
                        [this](std::int64_t progress) { m_current.SetProgress(progress); });
    });
}

} // namespace lantern
