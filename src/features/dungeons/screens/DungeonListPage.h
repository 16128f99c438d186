// List of the dungeons that are entered with tickets.
#pragma once

#include "ui/shared/TabbedScreen.h"

#include <vector>

namespace lantern {

class UIPopupDungeonItem;

class DungeonListPage : public ScreenPage
{
public:
    void OnCreate() override;
    void Refresh(ListScroll scroll) override;

private:
    ScrollView* m_view = nullptr;
    std::vector<UIPopupDungeonItem*> m_rows;
};

} // namespace lantern
