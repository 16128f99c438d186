// Daily page of the dungeon screen: the daily dungeon, two minigames, and the shop that takes their coins.
#pragma once

#include "ui/shared/TabbedScreen.h"

#include <vector>

namespace lantern {

class DailyPage : public ScreenPage
{
public:
    void OnCreate() override;
    void Refresh(ListScroll scroll) override;
    void SelectFirst() { m_tabs.Select(0); }

private:
    TabBar m_tabs;
    std::vector<ScreenPage*> m_pages;
};

} // namespace lantern
