/*
 * Shows the quests of one type in a scrolling list and claims their rewards together. Reset stores
 * the type, drops locked dice quests, sorts the rest and hands them to the rows. OnClickAll later
 * works on the stored type, so Reset has to come first.
 */
#include "features/events/screens/QuestList.h"

#include "core/constants/UnlockStages.h"
#include "features/events/QuestProgressBook.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "player/shared/StableSort.h"
#include "tables/GameText.h"
#include "tables/QuestRows.h"
#include "ui/shared/ClaimFlow.h"
#include "ui/UIPopupBase.h"

namespace lantern {

namespace {

// Sort key: received quests last. For the roulette, claimable ones first.
int GetSortKey(const QuestProgress& quest)
{
    if (quest.IsReceived())
        return 2;
    // A received, an unfinished and a complete roulette quest get 2, 1 and 0, so they show in
    // reverse order. Other types leave unfinished and complete quests mixed at 0.
    return quest.GetRow().GetType() == QuestType::ROULETTE && !quest.IsComplete() ? 1 : 0;
}

// Hides quests of the dice event for features that the player hasn't unlocked.
bool IsUnlocked(const QuestRow& row)
{
    if (row.GetType() != QuestType::DICE)
        return true;
    const std::int64_t best = Player().Profile().GetStageBest();
    switch (row.GetProgressType()) {
    case QuestProgressKind::RELIC_LEVELUP:
        return best >= GameConstants::RelicUnlockStage;
    case QuestProgressKind::PET_SUMMON:
        return best >= GameConstants::PetUnlockStage;
    default:
        return true;
    }
}

std::string FormatResetTime(QuestType type)
{
    switch (type) {
    case QuestType::DAY:
    case QuestType::DICE:
        return GameUtil::GetLocalTimeText();
    case QuestType::ROULETTE:
        return GameUtil::GetWeeklyResetTimeText();
    default:
        return "";
    }
}

} // namespace

void QuestList::OnCreate()
{
    m_quests.Create(*this, "Scroll View/Viewport/Content/Item", {.pitch = 195, .margin = 10});
    Bind("btnAll", &QuestList::OnClickAll);
}

void QuestList::Reset(QuestType type, ListScroll scroll)
{
    m_eType = type;
    const QuestProgressBook& book = Player().Quests();
    // A copy of the pointers, so the filter and the sort below leave the order in the book alone.
    std::vector<QuestProgress*> quests = book.GetQuests(type).GetOrder();
    std::erase_if(quests, [](const QuestProgress* quest) { return !IsUnlocked(quest->GetRow()); });
    StableSort(quests, [](const QuestProgress* one, const QuestProgress* other) {
        return GetSortKey(*one) < GetSortKey(*other);
    });
    m_quests.Fill(quests, [](UIPopupQuestItem& row, QuestProgress* quest) { row.Reset(*quest); }, scroll);
    // Optional part of the layout, unlike the others used here.
    if (GetObject().Find("TextReset"))
        SetText("TextReset", FormatResetTime(type));
    SetShown("btnAll/Noti", book.HasCompleteQuest(type));
    SetShown("btnAllDimmed", !book.HasCompleteQuest(type));
}

Task<> QuestList::OnClickAll()
{
    RewardList rewards;
    // Gathers everything in one list for a single claim. Which quests pay out is left to Receive,
    // as nothing is filtered here.
    for (QuestProgress* quest : Player().Quests().GetQuests(m_eType))
        Player().Quests().Receive(*quest, rewards);
    co_await ClaimAsync(std::move(rewards), RewardAddType::USER_QUEST);
    // Refreshes the whole popup, not only this list, so the list has to sit inside a UIPopupBase.
    GetObject().GetComponentInParent<UIPopupBase>()->Refresh();
}

} // namespace lantern
