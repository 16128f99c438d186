// The dungeon screen: a list of dungeons, and a page each for towers, adventure, trials and other battles.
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
    void Refresh() override; // updates the selected page
    void OnClickEnter();     // starts the battle of that page

    // The previous or next unlocked dungeon of the list, which wraps around.
    static BattleType GetNextDungeonBattleType(BattleType kind, int step);

private:
    void ShowPage(int tab, ListScroll scroll);
    void ShowTabs();

    TabBar m_tabs;
    std::vector<DungeonPage*> m_pages; // null until first shown
};

} // namespace lantern
