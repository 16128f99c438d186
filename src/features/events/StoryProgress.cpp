/*
 * Runs the story as a list of table steps, of which one at a time is current and counts progress.
 * SelectCurrent picks it by the best stage, AddProgress passes reports on to it, and Receive pays
 * it, marks it and advances the guide. Reports and claims do nothing unless the guide is in its
 * STORY state and a step is current. Init leaves no current step, so SelectCurrent has to follow.
 */
#include "features/events/StoryProgress.h"

#include "core/DungeonTable.h"
#include "features/characters/CharacterCollection.h"
#include "features/dungeons/AdvancementProgress.h"
#include "features/dungeons/TowerProgress.h"
#include "features/events/GuideProgress.h"
#include "features/growth/BossRaidDiceRoll.h"
#include "features/growth/GrowStatData.h"
#include "features/pets/PetCollection.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "tables/TableManager.h"

#include <algorithm>

namespace lantern {

namespace {

// Kinds that report a state, such as a level, replace the stored progress; the others add up. A
// training level that rises from 4 to 5 is reported as 5 and must not become 9.
ProgressMode GetMode(StoryProgressType kind)
{
    using enum StoryProgressType;
    switch (kind) {
    case EQUIP_CHAR:
    case TRAINING_LEVELUP:
    case EQUIP_PET:
    case ADVANCEMENT:
    case TOTEM_LEVELUP:
    case TOWER_CHAR_DUNGEON:
    case BOSS_RAID_LEVELUP:
        return ProgressMode::Replace;
    default:
        return ProgressMode::Add;
    }
}

// Progress from these is saved after each battle.
bool IsDungeon(StoryProgressType kind)
{
    using enum StoryProgressType;
    switch (kind) {
    case DAILY_DUNGEON:
    case TOUCH_DUNGEON:
    case AVOID_DUNGEON:
    case BOSS_RAID_DUNGEON:
        return true;
    default:
        return std::ranges::find(GetDungeonInfos(), kind, &DungeonInfo::story) != GetDungeonInfos().end();
    }
}

} // namespace

// --- one step ---

void StoryStepState::Init(const StoryRow& row)
{
    m_row = &row;
    m_progress = 0;
    m_bReceived = false;
}

int StoryStepState::GetId() const
{
    return m_row->GetId();
}

bool StoryStepState::IsCompleted() const
{
    return !m_bReceived && m_progress >= m_row->GetProgress();
}

StepChange StoryStepState::AddProgress(StoryProgressType kind, std::int64_t count)
{
    if (kind != m_row->GetProgressType())
        return {};
    return ReportProgress(m_progress, m_row->GetProgress(), count, GetMode(kind));
}

void StoryStepState::CollectReward(RewardList& rewards) const
{
    // Pays just the first reward of the row, and nothing once the step is marked as received.
    if (IsCompleted() && !m_row->GetRewards().empty())
        rewards.push_back(m_row->GetRewards().front());
}

void StoryStepState::VisitFields(DocumentFields& fields)
{
    fields.Required("Progress", m_progress);
    fields.Required("ReceiveReward", m_bReceived);
}

// --- the story ---

void StoryProgress::Init()
{
    // The pointer refers to a step in the list, so it would dangle after the list is cleared.
    m_current = nullptr;
    m_steps.Clear();
    for (const StoryRow& row : Tables().GetStoryRows())
        m_steps.Add(row.GetId()).Init(row);
}

void StoryProgress::SelectCurrent()
{
    const std::int64_t best = Player().Profile().GetStageBest();
    // Takes the first match in list order; a later step waits even if its stage is reached too.
    const auto due = std::ranges::find_if(m_steps, [best](const StoryStepState* step) {
        return !step->IsReceived() && step->GetRow().GetStage() <= best;
    });
    m_current = due != m_steps.end() ? *due : nullptr;
}

bool StoryProgress::IsCurrentComplete() const
{
    return Player().Guide().GetState() == GuideState::STORY && m_current && m_current->IsCompleted();
}

void StoryProgress::AddProgress(StoryProgressType kind, std::int64_t count)
{
    if (Player().Guide().GetState() != GuideState::STORY || !m_current)
        return;
    const StepChange change = m_current->AddProgress(kind, count);
    Host().RefreshLobby(LobbyPart::GUIDE);
    if (change.bCompleted)
        Host().PlaySound(SoundId::UI_GUIDE_COMPLETE);
    // Completion is saved whatever the kind, partial progress only for dungeon kinds.
    if (change.bCompleted || (change.bChanged && IsDungeon(kind)))
        Host().SaveInBackground();
}

void StoryProgress::CheckStory()
{
    if (Player().Guide().GetState() != GuideState::STORY || !m_current)
        return;
    if (m_current->GetRow().GetStoryText() > 0)
        Host().OpenScreen(PopupId::UIPopupStory);
    const StoryProgressType kind = m_current->GetRow().GetProgressType();
    // A lower value would overwrite the progress, as these kinds replace it: with 5 stored and 3
    // reached, 5 stays.
    if (const std::int64_t reached = FindReached(kind); reached > m_current->GetProgress())
        AddProgress(kind, reached);
}

std::int64_t StoryProgress::FindReached(StoryProgressType kind) const
{
    switch (kind) {
    case StoryProgressType::EQUIP_CHAR:
        return Player().Characters().CountDeckMembers();
    case StoryProgressType::TRAINING_LEVELUP:
        return Player().GrowStats().GetStatLevel(GrowStatType::ATTACK_TRAINING);
    case StoryProgressType::EQUIP_PET:
        return Player().Pets().GetEquippedPetId();
    case StoryProgressType::ADVANCEMENT:
        return Player().Advancement().GetStep();
    case StoryProgressType::TOWER_CHAR_DUNGEON:
        // The comparison gives 0 or 1, not the floor itself.
        return Player().TowerChar().GetFloor() > 0;
    case StoryProgressType::BOSS_RAID_LEVELUP:
        return Player().BossRaidDice().GetStat() > 0;
    default:
        return 0;
    }
}

void StoryProgress::Receive(RewardList& rewards)
{
    if (!IsCurrentComplete())
        return;
    // The order matters: CollectReward pays nothing once the step is received. The step is marked
    // before the guide advances, so that a search for the next one passes over it.
    m_current->CollectReward(rewards);
    m_current->SetReceived(true);
    Player().Guide().Advance();
    CheckStory();
}

} // namespace lantern
