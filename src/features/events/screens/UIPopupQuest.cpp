/*
 * Shows daily and repeating quests in one shared list, which is refilled when the tab changes.
 */
#include "features/events/screens/UIPopupQuest.h"

#include "features/events/QuestProgressBook.h"
#include "features/events/screens/QuestList.h"
#include "player/PlayerData.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIPopupQuest);

namespace {

// The order matches the tab buttons, as the tab number is the index here.
constexpr QuestType Tabs[] = {QuestType::DAY, QuestType::REPEAT};

} // namespace

void UIPopupQuest::OnCreate()
{
    // Added before the tabs, because their callback uses it.
    m_quests = &GetObject().AddComponent<QuestList>();
    m_tabs.Create(*this, static_cast<int>(std::size(Tabs)), {.button = "Tab/Tab{}"},
                  [this](int) { ShowQuests(ListScroll::ToStart); });
}

void UIPopupQuest::ShowQuests(ListScroll scroll)
{
    for (int tab = 0; tab < m_tabs.GetCount(); ++tab)
        m_tabs.SetNoti(tab, Player().Quests().HasCompleteQuest(Tabs[tab]));
    m_quests->Reset(Tabs[m_tabs.GetSelected()], scroll);
}

} // namespace lantern
