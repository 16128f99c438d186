// List of the dungeons that are entered with tickets.
#pragma once

#include "features/dungeons/screens/DungeonPage.h"

#include <vector>

namespace lantern {

class UIPopupDungeonItem;

class DungeonListPage : public DungeonPage
{
public:
    void OnCreate() override;
    void Reset(ListScroll scroll) override;

private:
    ScrollView* m_view = nullptr;
    std::vector<UIPopupDungeonItem*> m_rows;
};

} // namespace lantern
