// Fills a scroll view with rows, or a grid with cards. They are cloned from a hidden template when needed, and reused
// by their index.
//
//     m_rows.Create(*this, "Scroll View/Viewport/Content/UIPopupPostItem", {.pitch = 200, .margin = 10});
//     m_rows.Fill(mails, [](UIPopupPostItem& row, const PostMailEntry& mail) { row.Reset(mail); });
#pragma once

#include "engine/ui/ScrollView.h"
#include "ui/View.h"

#include <algorithm>
#include <string_view>
#include <vector>

namespace lantern {

struct RowListShape
{
    int columns = 1;
    float pitch = 100;        // from one row to the next; 0 for rows of different heights
    float gap = 0;            // between rows of different heights
    float margin = 0;         // after the last row
    float minLength = 0;      // of the content
    float scrollTime = 0.05f; // back to the start, in seconds
    float freeAbove = 0;      // share of the free height above the rows of a short list, 0 to 1
};

enum class ListScroll
{
    ToStart,
    Keep,
    ToEnd
};

template <class Row>
class RowList
{
public:
    void Create(const View& screen, std::string_view templatePath, const RowListShape& shape)
    {
        m_template = &screen.Find(templatePath);
        m_template->SetActive(false);
        m_shape = shape;
        m_view = m_template->GetComponentInParent<ScrollView>();
        if (m_view)
            m_viewY = m_view->GetObject().GetPosition().y;
    }

    template <class Items, class Function>
    void Fill(Items&& items, Function&& fill, ListScroll scroll = ListScroll::ToStart)
    {
        size_t count = 0;
        for (auto&& item : items)
            fill(ShowRow(count++), item);
        Finish(count, scroll);
    }
    // Calls `fill` with each index instead of an item.
    template <class Function>
    void FillCount(size_t count, Function&& fill, ListScroll scroll = ListScroll::ToStart)
    {
        for (size_t i = 0; i < count; ++i)
            fill(ShowRow(i), i);
        Finish(count, scroll);
    }

    size_t GetCount() const { return m_count; }
    Row& GetRow(size_t index) const { return *m_rows[index]; }

    // Scrolls until the row is the first visible one, or to the end.
    void ScrollTo(size_t index, float seconds)
    {
        if (!m_view)
            return;
        const float lines = static_cast<float>(index / static_cast<size_t>(m_shape.columns));
        m_view->ScrollTo(std::min(lines * m_shape.pitch, m_view->GetMaxScroll()), seconds);
    }

private:
    Row& ShowRow(size_t index)
    {
        if (index == m_rows.size()) {
            SceneObject& object = Layouts::Get().Clone(*m_template);
            m_rows.push_back(&object.GetOrAddComponent<Row>());
        }
        m_rows[index]->GetObject().SetActive(true);
        return *m_rows[index];
    }

    void Finish(size_t count, ListScroll scroll)
    {
        m_count = count;
        for (size_t i = count; i < m_rows.size(); ++i)
            m_rows[i]->GetObject().SetActive(false);
        if (!m_view)
            return;
        const auto columns = static_cast<size_t>(m_shape.columns);
        const float lines = static_cast<float>((count + columns - 1) / columns);
        float length = lines * m_shape.pitch + m_shape.margin;
        if (m_shape.pitch == 0)
            for (size_t i = 0; i < count; ++i)
                length += m_rows[i]->GetObject().GetSize().y + m_shape.gap;
        m_view->SetContentLength(std::max(m_shape.minLength, length));
        if (m_shape.freeAbove > 0) {
            SceneObject& view = m_view->GetObject();
            const float y = m_viewY - m_shape.freeAbove * std::max(0.0f, view.GetSize().y - lines * m_shape.pitch);
            view.SetY(scroll == ListScroll::Keep ? std::max(y, view.GetPosition().y) : y);
        }
        if (scroll == ListScroll::ToStart)
            m_view->ScrollTo(0, m_shape.scrollTime);
        else if (scroll == ListScroll::ToEnd)
            m_view->SetScroll(m_view->GetMaxScroll());
    }

    SceneObject* m_template = nullptr;
    ScrollView* m_view = nullptr;
    float m_viewY = 0; // for a list that fills it
    RowListShape m_shape;
    std::vector<Row*> m_rows;
    size_t m_count = 0;
};

} // namespace lantern
