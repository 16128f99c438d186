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

// What has been received comes last. The roulette also puts first what can be claimed.
int GetRank(const QuestProgress& quest)
{
    if (quest.IsReceived())
        return 2;
    return quest.GetRow().GetType() == QuestType::ROULETTE && !quest.IsComplete() ? 1 : 0;
}

// The dice board asks new players for nothing that they can't do yet.
bool IsWithinReach(const QuestRow& row)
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

std::string WriteReset(QuestType type)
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
    std::vector<QuestProgress*> quests = book.GetQuests(type).GetOrder();
    std::erase_if(quests, [](const QuestProgress* quest) { return !IsWithinReach(quest->GetRow()); });
    StableSort(quests,
               [](const QuestProgress* one, const QuestProgress* other) { return GetRank(*one) < GetRank(*other); });
    m_quests.Fill(quests, [](UIPopupQuestItem& row, QuestProgress* quest) { row.Reset(*quest); }, scroll);
    if (GetObject().Find("TextReset"))
        SetText("TextReset", WriteReset(type));
    SetShown("btnAll/Noti", book.HasCompleteQuest(type));
    SetShown("btnAllDimmed", !book.HasCompleteQuest(type));
}

Task<> QuestList::OnClickAll()
{
    RewardList rewards;
    for (QuestProgress* quest : Player().Quests().GetQuests(m_eType))
        Player().Quests().Receive(*quest, rewards);
    co_await ClaimAsync(std::move(rewards), RewardAddType::USER_QUEST);
    GetObject().GetComponentInParent<UIPopupBase>()->Refresh();
}

} // namespace lantern
