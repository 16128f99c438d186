/*
 * Keeps a list of quests for each quest type, built from the quest table, and counts reported
 * events in them. AddQuestProgress leaves out types whose event isn't running; Report then offers
 * the event to the quests of one type, which ignore kinds other than their own. A completed day
 * quest reports a further event, so reports can nest. Init has to come first, as it creates the
 * lists.
 */
#include "features/events/QuestProgressBook.h"

#include "core/GameDate.h"
#include "features/events/EventStatus.h"
#include "features/events/GuideProgress.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "tables/TableManager.h"

#include <algorithm>

namespace lantern {

namespace {

std::optional<EventType> FindEvent(QuestType type)
{
    switch (type) {
    case QuestType::DICE:
        return EventType::DICE;
    case QuestType::ROULETTE:
        return EventType::ROULETTE;
    case QuestType::REPEAT_EVENT:
        return EventType::REPEAT_EVENT;
    default:
        return std::nullopt;
    }
}

} // namespace

// --- one quest ---

void QuestProgress::Init(const QuestRow& row)
{
    m_row = &row;
    Restart();
}

void QuestProgress::Restart()
{
    m_progress = 0;
    m_bReceived = false;
}

int QuestProgress::GetId() const
{
    return m_row->GetId();
}

bool QuestProgress::IsComplete() const
{
    return !m_bReceived && m_progress >= m_row->GetProgress();
}

bool QuestProgress::IsRepeating() const
{
    return m_row->GetType() == QuestType::REPEAT || m_row->GetType() == QuestType::REPEAT_EVENT;
}

bool QuestProgress::AddProgressByKind(QuestProgressKind kind, std::int64_t count)
{
    if (kind != m_row->GetProgressType())
        return false;
    const std::int64_t goal = m_row->GetProgress();
    const std::int64_t before = m_progress;
    m_progress += count;
    // Repeating quests keep the surplus, which pays for further rewards. With a goal of 10 and
    // progress 8, adding 5 gives 13 for a repeating quest and 10 for another.
    if (!IsRepeating())
        m_progress = std::min(m_progress, goal);
    // True only for the step across the goal, so a repeating quest that is already past it doesn't
    // announce itself again.
    return before < goal && m_progress >= goal;
}

void QuestProgress::Receive(RewardList& rewards)
{
    const RewardList& paid = m_row->GetRewards();
    if (IsRepeating()) {
        constexpr std::int64_t MaxTimes = 1'000'000; // a damaged document may hold any number
        // With a goal of 0 the loop below would never reduce the progress, and so never end.
        const int goal = std::max(m_row->GetProgress(), 1);
        // Each pass pays the first reward and takes off one goal. Progress 25 with a goal of 10
        // pays twice and leaves 5 for later. The cap bounds the loop to a million passes.
        for (m_progress = std::min(m_progress, goal * MaxTimes); m_progress >= goal; m_progress -= goal)
            rewards.push_back(paid.front());
        return;
    }
    if (!IsComplete())
        return;
    m_bReceived = true;
    // Day quests pay up to two entries of the row, other one-time quests just the first; a shorter
    // list is paid as far as it goes.
    const std::size_t count = m_row->GetType() == QuestType::DAY ? 2 : 1;
    rewards.insert(rewards.end(), paid.begin(), paid.begin() + std::min(count, paid.size()));
}

void QuestProgress::VisitFields(DocumentFields& fields)
{
    fields.Required("Progress", m_progress);
    fields.Required("ReceiveReward", m_bReceived);
}

// --- all of them ---

void QuestProgressBook::Init()
{
    for (const QuestType type : EnumMembers<QuestType>()) {
        QuestList& quests = m_quests[type];
        quests.Clear();
        for (const QuestRow& row : Tables().GetQuestRows().Find(type))
            quests.Add(row.GetId()).Init(row);
    }
}

void QuestProgressBook::Report(QuestType type, QuestProgressKind kind, std::int64_t count)
{
    bool bCompleted = false;
    for (QuestProgress* quest : m_quests[type]) {
        if (!quest->AddProgressByKind(kind, count))
            continue;
        bCompleted = true;
        // Completing a day quest is itself progress for quests that count it. The nested calls
        // come to an end because a day quest stops at its goal and so completes once until it is
        // restarted.
        if (type == QuestType::DAY)
            AddQuestProgress(QuestProgressKind::CLEAR_DAY_QUEST, 1);
    }
    if (bCompleted)
        Host().RefreshDots();
}

void QuestProgressBook::AddQuestProgress(QuestProgressKind kind, std::int64_t count)
{
    for (const auto& [type, quests] : m_quests) {
        const std::optional<EventType> event = FindEvent(type);
        if (!event || EventStatus::IsInWindow(*event))
            Report(type, kind, count);
    }
}

void QuestProgressBook::AddProgressAllWindows(QuestProgressKind kind, std::int64_t count)
{
    for (const QuestType type : {QuestType::REPEAT, QuestType::ROULETTE, QuestType::REPEAT_EVENT})
        Report(type, kind, count);
}

bool QuestProgressBook::HasCompleteQuest(QuestType type) const
{
    return std::ranges::any_of(GetQuests(type), &QuestProgress::IsComplete);
}

bool QuestProgressBook::HasCompletedDayOrRepeatQuest() const
{
    return HasCompleteQuest(QuestType::DAY) || HasCompleteQuest(QuestType::REPEAT);
}

int QuestProgressBook::CountReceived(QuestType type) const
{
    return static_cast<int>(std::ranges::count_if(GetQuests(type), &QuestProgress::IsReceived));
}

void QuestProgressBook::Receive(QuestProgress& quest, RewardList& rewards)
{
    // Has to be read before the claim, after which a day quest no longer counts as complete.
    const bool bDayQuest = quest.IsComplete() && quest.GetRow().GetType() == QuestType::DAY;
    quest.Receive(rewards);
    if (bDayQuest)
        Player().Guide().AddProgress(GuideProgressType::QUEST_RECEIVE, 1);
}

void QuestProgressBook::ResetQuests(QuestType type)
{
    for (QuestProgress* quest : m_quests[type])
        quest->Restart();
}

void QuestProgressBook::ResetDaily()
{
    // Old progress is cleared before the login is reported; the other way round, the login would
    // be wiped from these quests.
    ResetQuests(QuestType::DAY);
    ResetQuests(QuestType::DICE);
    AddQuestProgress(QuestProgressKind::DAILY_ACCESS, 1);
}

void QuestProgressBook::ResetRoulette()
{
    ResetQuests(QuestType::ROULETTE);
}

void QuestProgressBook::VisitFields(DocumentFields& document)
{
    document.Map("Quest", [this](DocumentFields& fields) {
        for (const auto& [type, quests] : m_quests)
            fields.Each(EnumName(type), quests);
    });
}

} // namespace lantern
