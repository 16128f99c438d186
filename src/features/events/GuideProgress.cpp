/*
 * Steps the player through the tutorial and chooses between tutorial, story and missions for the
 * lobby panel. GuideMissionProgress holds the current task and its count. GuideProgress feeds it
 * reported events, and on a claim pays the reward, loads the next task, selects the panel's state
 * and credits what was reached earlier. The state isn't saved, so Advance has to work it out again
 * after loading.
 */
#include "features/events/GuideProgress.h"

#include "core/constants/Events.h"
#include "core/constants/Party.h"
#include "core/constants/Social.h"
#include "features/characters/CharacterCollection.h"
#include "features/dungeons/AdvancementProgress.h"
#include "features/dungeons/AdventureProgress.h"
#include "features/dungeons/TowerProgress.h"
#include "features/events/GuideMissionTracker.h"
#include "features/events/QuestProgressBook.h"
#include "features/events/StoryProgress.h"
#include "features/growth/GrowStatData.h"
#include "features/shop/AdBuffState.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "player/shared/GrowStatTable.h"
#include "player/UserStateFlags.h"
#include "tables/TableManager.h"

#include <algorithm>

namespace lantern {

namespace {

// For levels, stages and floors, the current value counts.
ProgressMode GetMode(GuideProgressType kind)
{
    using enum GuideProgressType;
    switch (kind) {
    case CHAR_LEVELUP:
    case ATTACK_LEVEL:
    case DEFENSE_LEVEL:
    case HP_LEVEL:
    case HP_RECOVER_LEVEL:
    case WORLDBOSS_GOLD:
    case WORLDBOSS_EXP:
    case STAGE:
    case ADVANCEMENT:
    case ADVENTURE:
    case TOWER:
    case TRAINING_LEVELUP:
    case GROW_ATTACK_LEVEL:
        return ProgressMode::Replace;
    default:
        return ProgressMode::Add;
    }
}

bool IsDungeon(GuideProgressType kind)
{
    // Relies on the enum keeping the dungeon kinds in one unbroken run.
    return kind >= GuideProgressType::GOLD_DUNGEON && kind <= GuideProgressType::ARENA_DUNGEON;
}

} // namespace

// --- one step ---

void GuideMissionProgress::SetId(int id)
{
    Set(id, 0);
}

void GuideMissionProgress::Set(int id, std::int64_t progress)
{
    m_id = id;
    m_progress = progress;
    // The row pointer is null until this has run once. IsComplete, GetRow and AddProgress use it
    // unchecked, so Reset or loading has to come first.
    m_row = &Tables().GetGuide(id);
}

bool GuideMissionProgress::IsComplete() const
{
    return m_progress >= m_row->GetProgress();
}

StepChange GuideMissionProgress::AddProgress(GuideProgressType kind, std::int64_t count)
{
    if (kind != m_row->GetProgressType())
        return {};
    return ReportProgress(m_progress, m_row->GetProgress(), count, GetMode(kind));
}

void GuideMissionProgress::Receive(RewardList& rewards) const
{
    // Pays only the first reward of the row. A task without rewards adds nothing, and the guide
    // still moves on.
    if (IsComplete() && !m_row->GetRewards().empty())
        rewards.push_back(m_row->GetRewards().front());
}

// --- the guide ---

void GuideProgress::Reset()
{
    m_eState = GuideState::GUIDE;
    m_current.SetId(GameConstants::FirstGuideId);
    m_bHide = false;
}

bool GuideProgress::IsAtFirstStep() const
{
    return m_current.GetId() == GameConstants::FirstGuideId;
}

void GuideProgress::ToggleHideAsync()
{
    m_bHide = !m_bHide;
    Host().SaveInBackground();
}

void GuideProgress::AddProgress(GuideProgressType kind, std::int64_t count)
{
    // Tasks stop counting once the tutorial is over, although the last one stays loaded.
    if (m_eState != GuideState::GUIDE)
        return;
    const StepChange change = m_current.AddProgress(kind, count);
    Host().RefreshLobby(LobbyPart::GUIDE);
    if (change.bCompleted)
        Host().PlaySound(SoundId::UI_GUIDE_COMPLETE);
    // Dungeon tasks are saved at each change, other tasks only when completed.
    if (change.bCompleted || (change.bChanged && IsDungeon(kind)))
        Host().SaveInBackground();
}

void GuideProgress::StartCurrentGuide()
{
    if (m_eState != GuideState::GUIDE)
        return;
    if (m_current.GetRow().GetStoryText() > 0)
        Host().OpenScreen(PopupId::UIPopupGuide);
    const GuideProgressType kind = m_current.GetRow().GetProgressType();
    // Only a value above the current count is reported, which makes repeated calls harmless. For
    // an action done before, FindReached gives 1: a count of 0 becomes 1, and after a restart 1 >
    // 1 fails, so nothing is added again.
    if (const std::int64_t reached = FindReached(kind); reached > m_current.GetCount())
        AddProgress(kind, reached);
}

std::int64_t GuideProgress::FindReached(GuideProgressType kind) const
{
    // Tasks about a growth stat are found through the stat table, so the switch below needs no
    // case for them. NONE is excluded, as it could otherwise match a row that names no task.
    const auto stat = std::ranges::find(GetGrowStatRows(), kind, &GrowStatRow::guide);
    if (kind != GuideProgressType::NONE && stat != GetGrowStatRows().end())
        return Player().GrowStats().GetStatLevel(stat->stat);
    switch (kind) {
    case GuideProgressType::CHAR_TRANSCEND:
        // The yes-or-no cases return a bool, which converts to 1 or 0.
        return std::ranges::any_of(Player().Characters().GetCharacters(),
                                   [](const OwnedCharacter* character) { return character->GetTranscend() > 0; });
    case GuideProgressType::CHAR_LEVELUP:
        return Player().Characters().GetHighestLevel();
    case GuideProgressType::NICKNAME:
        return Player().Profile().GetNickName() != GameConstants::DefaultNickName;
    case GuideProgressType::AD_BUFF:
        return std::ranges::any_of(EnumMembers<AdBuffType>(),
                                   [this](AdBuffType type) { return Player().AdBuffs().IsActive(type); });
    case GuideProgressType::STAGE:
        return Player().Profile().GetStageBest();
    case GuideProgressType::ADVANCEMENT:
        return Player().Advancement().GetStep();
    case GuideProgressType::ADVENTURE:
        return Player().Adventure().GetIndex();
    case GuideProgressType::TOWER:
        return Player().Tower().GetIndex();
    case GuideProgressType::QUEST_RECEIVE:
        return Player().Quests().CountReceived(QuestType::DAY) > 0;
    case GuideProgressType::AUTO_BOSS:
        return Player().StateFlags().IsAutoBoss();
    default:
        // Never above a count, so tasks of other kinds start from nothing.
        return 0;
    }
}

void GuideProgress::Receive(RewardList& rewards)
{
    if (m_eState != GuideState::GUIDE || !IsCurrentComplete())
        return;
    m_current.Receive(rewards);
    // The order matters: Advance compares the new id with the end of the tutorial, and
    // StartCurrentGuide acts only if Advance has left the state at GUIDE.
    m_current.SetId(m_current.GetId() + 1);
    Advance();
    StartCurrentGuide();
    Player().Story().CheckStory();
}

void GuideProgress::Advance()
{
    // Has to come before GetCurrent below, which decides between story and missions.
    Player().Story().SelectCurrent();
    if (m_current.GetId() < GameConstants::GuideEndId)
        m_eState = GuideState::GUIDE;
    else
        m_eState = Player().Story().GetCurrent() ? GuideState::STORY : GuideState::MISSION;
    // Comes after the state is chosen, because the missions ignore progress in other states.
    Player().GuideMission().SyncStage();
    Host().RefreshLobby(LobbyPart::GUIDE);
}

void GuideProgress::VisitFields(DocumentFields& document)
{
    document.Map("Guide", [this](DocumentFields& fields) {
        fields.Required("Hide", m_bHide);
        // ID has to come before Progress: SetId resets the count to 0, and the Progress setter
        // then restores it for the id just read.
        fields.Required("ID", m_current.GetId(), [this](int id) { m_current.SetId(id); });
        fields.Required("Progress", m_current.GetCount(),
                        [this](std::int64_t progress) { m_current.Set(m_current.GetId(), progress); });
    });
}

} // namespace lantern
