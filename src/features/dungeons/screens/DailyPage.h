// Daily page of the dungeon screen: the daily dungeon, two minigames, and the shop that takes their coins.
#pragma once

#include "features/dungeons/screens/DungeonPage.h"
#include "ui/shared/TabBar.h"

#include <vector>

namespace lantern {

class DailyPage : public DungeonPage
{
public:
    void OnCreate() override;
    void Reset(ListScroll scroll) override;
    void OnScreenOpened() override { m_tabs.Select(0); }

private:
    void ShowPage(ListScroll scroll);

    TabBar m_tabs;
    std::vector<DungeonPage*> m_pages;
};

} // namespace lantern
