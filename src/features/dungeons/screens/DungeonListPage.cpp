#include "features/dungeons/screens/DungeonListPage.h"

#include "core/DungeonTable.h"
#include "features/dungeons/screens/UIPopupDungeonItem.h"

#include <fmt/format.h>

namespace lantern {

// The layout holds the first row; the others are made like it.
void DungeonListPage::OnCreate()
{
    constexpr float RowHeight = 195;
    constexpr float Margin = 25;
    SceneObject& first = Find("Scroll View/Viewport/Content/UIPopupDungeonItem (1)");
    for (size_t place = 1; place <= GetListedDungeons().size(); ++place) {
        SceneObject& row = place == 1 ? first : Layouts::Get().Clone(first);
        row.SetName(fmt::format("UIPopupDungeonItem ({})", place));
        m_rows.push_back(&row.AddComponent<UIPopupDungeonItem>());
    }
    m_view = &Find<ScrollView>("Scroll View");
    m_view->SetContentLength(static_cast<float>(m_rows.size()) * RowHeight + Margin);
}

void DungeonListPage::Reset(ListScroll scroll)
{
    for (size_t place = 0; place < m_rows.size(); ++place)
        m_rows[place]->Reset(GetListedDungeons()[place]);
    if (scroll == ListScroll::ToStart)
        m_view->ScrollTo(0, 0);
}

} // namespace lantern
