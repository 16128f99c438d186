#include "features/events/screens/UIPopupQuest.h"

#include "features/events/QuestProgressBook.h"
#include "player/PlayerData.h"
#include "player/shared/StableSort.h"
#include "tables/GameText.h"
#include "ui/pieces/ClaimFlow.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIPopupQuest);

namespace {

constexpr QuestType Tabs[] = {QuestType::DAY, QuestType::REPEAT};

} // namespace

void UIPopupQuest::OnCreate()
{
    m_tabs.Create(*this, static_cast<int>(std::size(Tabs)), {.button = "Tab/Tab{}"},
                  [this](int) { ShowQuests(ListScroll::ToStart); });
    m_quests.Create(*this, "Scroll View/Viewport/Content/Item", {.pitch = 195, .margin = 10});
    Bind("btnAll", &UIPopupQuest::OnClickAll);
}

void UIPopupQuest::ShowQuests(ListScroll scroll)
{
    const QuestProgressBook& book = Player().Quests();
    const QuestType shown = Tabs[m_tabs.GetSelected()];
    std::vector<QuestProgress*> quests = book.GetQuests(shown).GetOrder();
    StableSort(quests, [](const QuestProgress* one, const QuestProgress* other) {
        return !one->IsReceived() && other->IsReceived();
    });
    m_quests.Fill(quests, [](UIPopupQuestItem& row, QuestProgress* quest) { row.Reset(*quest); }, scroll);

    for (int tab = 0; tab < m_tabs.GetCount(); ++tab)
        m_tabs.SetNoti(tab, book.HasCompleteQuest(Tabs[tab]));
    SetText("TextReset", shown == QuestType::DAY ? GameUtil::GetLocalTimeText() : "");
    SetShown("btnAll/Noti", book.HasCompleteQuest(shown));
    SetShown("btnAllDimmed", !book.HasCompleteQuest(shown));
}

Task<> UIPopupQuest::OnClickAll()
{
    RewardList rewards;
    for (QuestProgress* quest : Player().Quests().GetQuests(Tabs[m_tabs.GetSelected()]))
        Player().Quests().Receive(*quest, rewards);
    co_await ClaimAsync(std::move(rewards), RewardAddType::USER_QUEST);
    Refresh();
}

} // namespace lantern
