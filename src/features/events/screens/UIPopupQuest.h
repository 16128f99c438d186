// Daily and repeating quests.
#pragma once

#include "ui/shared/RowList.h"
#include "ui/shared/TabBar.h"
#include "ui/UIPopupBase.h"

namespace lantern {

// A popup whose tabs share one quest list; Refresh refills the open tab and keeps its scroll
// position.
class QuestList;

class UIPopupQuest : public UIPopupBase
{
public:
    void Reset() { m_tabs.Select(0); }
    void Refresh() override { ShowQuests(ListScroll::Keep); }

    void OnCreate() override;

private:
    void ShowQuests(ListScroll scroll);

    TabBar m_tabs;
    // Null until OnCreate adds the list.
    QuestList* m_quests = nullptr;
};

} // namespace lantern
