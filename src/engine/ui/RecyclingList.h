// Virtualised list: it reuses the visible rows, so its length doesn't matter. Needs a ScrollView, whose content has one
// hidden row as the template.
#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/scene/WeakRef.h"
#include "engine/ui/ListLayout.h"

#include <functional>
#include <vector>

namespace lantern {

class ScrollView;

class RecyclingList : public Component
{
public:
    using UpdateItem = std::function<void(SceneObject& row, int index)>;

    void SetArrangement(const ListLayout::Arrangement& arrangement) { m_arrangement = arrangement; }

    // Called for each row that becomes visible, and for all visible ones by Refresh.
    void SetOnUpdateItem(UpdateItem handler) { m_updateItem = std::move(handler); }
    void SetItemCount(int count);
    void Refresh();
    void ScrollToItem(int index); // to the beginning of the view, as far as possible

    void OnCreate() override;
    void OnShow() override { Arrange(); }
    void OnLateUpdate() override { Arrange(); }

private:
    struct Row
    {
        WeakRef<SceneObject> object;
        int index = -1;
    };
    float GetPitch() const;
    void Arrange();
    void Show(Row& row, int index);

    WeakRef<ScrollView> m_view;
    WeakRef<SceneObject> m_template;
    UpdateItem m_updateItem;
    std::vector<Row> m_rows;
    ListLayout::Arrangement m_arrangement;
    int m_count = 0;
};

} // namespace lantern
