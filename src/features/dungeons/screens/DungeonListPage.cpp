#include "features/dungeons/screens/DungeonListPage.h"

#include "features/dungeons/screens/UIPopupDungeonItem.h"

#include <fmt/format.h>

namespace lantern {

void DungeonListPage::OnCreate()
{
    constexpr float RowHeight = 195;
    constexpr float Margin = 25;
    m_view = &Find<ScrollView>("Scroll View");
    m_view->SetContentLength(static_cast<float>(Kinds.size()) * RowHeight + Margin);
}

void DungeonListPage::Reset(ListScroll scroll)
{
    for (size_t row = 0; row < Kinds.size(); ++row)
        Find(fmt::format("Scroll View/Viewport/Content/UIPopupDungeonItem ({})", row + 1))
            .GetOrAddComponent<UIPopupDungeonItem>()
            .Reset(Kinds[row]);
    if (scroll == ListScroll::ToStart)
        m_view->ScrollTo(0, 0);
}

} // namespace lantern
