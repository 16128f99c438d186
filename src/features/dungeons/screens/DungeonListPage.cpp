/*
 * Builds one row for each listed dungeon and hands every row its dungeon again on each refresh.
 * Rows and dungeons are matched by position, so the list must keep its order and must not get
 * shorter after creation.
 */
#include "features/dungeons/screens/DungeonListPage.h"

#include "core/DungeonTable.h"
#include "features/dungeons/screens/UIPopupDungeonItem.h"

#include <fmt/format.h>

namespace lantern {

// The layout holds the first row; the others are clones of it.
void DungeonListPage::OnCreate()
{
    constexpr float RowHeight = 195;
    constexpr float Margin = 25;
    SceneObject& first = Find("Scroll View/Viewport/Content/UIPopupDungeonItem (1)");
    for (size_t number = 1; number <= GetListedDungeons().size(); ++number) {
        SceneObject& row = number == 1 ? first : Layouts::Get().Clone(first);
        row.SetName(fmt::format("UIPopupDungeonItem ({})", number));
        m_rows.push_back(&row.AddComponent<UIPopupDungeonItem>());
    }
    m_view = &Find<ScrollView>("Scroll View");
    // The length is set by hand from the row count: ten rows give 10 * 195 + 25 = 1975.
    m_view->SetContentLength(static_cast<float>(m_rows.size()) * RowHeight + Margin);
}

void DungeonListPage::Refresh(ListScroll scroll)
{
    for (size_t index = 0; index < m_rows.size(); ++index)
        m_rows[index]->Reset(GetListedDungeons()[index]);
    // Other refreshes leave the list where the player has scrolled it.
    if (scroll == ListScroll::ToStart)
        m_view->ScrollTo(0, 0);
}

} // namespace lantern
