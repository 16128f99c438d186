// Every battle beside the road: the dungeons in their list, and a page for each of the others.
#pragma once

#include "core/BattleTypes.h"
#include "features/dungeons/screens/DungeonPage.h"
#include "ui/shared/TabBar.h"
#include "ui/UIPopupBase.h"

#include <vector>

namespace lantern {

class UIPopupDungeon : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset();
    void Refresh() override; // on the page that is open
    void OnClickEnter();     // the battle of that page

    // The one before or after it in the list, among those that are open to the player; after the last comes the first.
    static BattleType GetNextDungeonBattleType(BattleType kind, int step);

private:
    void ShowPage(int tab, ListScroll scroll);
    void ShowTabs();

    TabBar m_tabs;
    std::vector<DungeonPage*> m_pages; // none until it is shown
};

} // namespace lantern
