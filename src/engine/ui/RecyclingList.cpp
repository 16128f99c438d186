#include "engine/ui/RecyclingList.h"

#include "engine/ui/Layouts.h"
#include "engine/ui/ScrollView.h"

#include <algorithm>
#include <cmath>

namespace lantern {

void RecyclingList::OnCreate()
{
    m_view = GetObject().GetComponent<ScrollView>();
    const auto children = GetObject().Find("Viewport/Content")->GetChildren();
    if (children.empty())
        return;
    m_template = *children.front();
    m_template->SetActive(false);
}

float RecyclingList::GetPitch() const
{
    return std::max(1.0f,
                    m_arrangement.kind == ListLayout::Kind::Horizontal ? m_arrangement.pitch.x : m_arrangement.pitch.y);
}

void RecyclingList::SetItemCount(int count)
{
    m_count = std::max(0, count);
    m_view->SetContentLength(m_arrangement.margin + static_cast<float>(m_count) * GetPitch());
    if (m_view->GetScroll() > m_view->GetMaxScroll())
        m_view->SetScroll(m_view->GetMaxScroll());
    Refresh();
}

void RecyclingList::Refresh()
{
    for (Row& row : m_rows)
        row.index = -1;
    Arrange();
}

void RecyclingList::ScrollToItem(int index)
{
    const float scroll = static_cast<float>(std::max(0, index)) * GetPitch();
    m_view->SetScroll(std::min(scroll, m_view->GetMaxScroll()));
    Arrange();
}

// The row of an item is its index modulo the number of rows, so scrolling updates only the row at the edge.
void RecyclingList::Arrange()
{
    if (!m_template)
        return;
    const size_t needed = static_cast<size_t>(std::ceil(m_view->GetViewLength() / GetPitch())) + 1;
    if (m_rows.size() < needed) {
        m_rows.resize(needed);
        for (Row& row : m_rows)
            row.index = -1;
    }
    const int rows = static_cast<int>(m_rows.size());
    const int first = static_cast<int>(std::floor((m_view->GetScroll() - m_arrangement.margin) / GetPitch()));
    for (int index = first; index < first + rows; ++index) {
        Row& row = m_rows[static_cast<size_t>((index % rows + rows) % rows)];
        if (index < 0 || index >= m_count) {
            if (row.object)
                row.object->SetActive(false);
            row.index = -1;
        } else if (row.index != index) {
            Show(row, index);
        }
    }
}

void RecyclingList::Show(Row& row, int index)
{
    row.index = index;
    if (!row.object)
        row.object = Layouts::Get().Clone(*m_template);
    const bool horizontal = m_arrangement.kind == ListLayout::Kind::Horizontal;
    const float length = horizontal ? row.object->GetSize().x : row.object->GetSize().y;
    ListLayout::PositionChild(*row.object, m_arrangement.kind,
                              m_arrangement.margin + static_cast<float>(index) * GetPitch() + length / 2);
    row.object->SetActive(true);
    if (const auto update = m_updateItem)
        update(*row.object, index);
}

} // namespace lantern
