/*
 * Lines up the active children of a list in child order, as a row, a column or a grid. Arrange
 * tracks the distance from the starting edge, and PositionChild turns it into an anchor and a
 * signed position.
 */
#include "engine/ui/ListLayout.h"

#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace lantern {

// Vertical lists hang from the top edge, so `main` is negated to run downwards. Without `cross`,
// the child keeps its own offset across the list.
void ListLayout::PositionChild(SceneObject& child, Kind kind, float main, std::optional<float> cross)
{
    const Vec2 anchor = kind == Kind::Horizontal ? Vec2{0, 0.5f} : Vec2{0.5f, kind == Kind::Vertical ? 1.0f : 0.0f};
    if (child.GetAnchorMin() != anchor || child.GetAnchorMax() != anchor)
        child.SetAnchors(anchor, anchor);
    if (kind == Kind::Horizontal)
        child.SetPosition(Vec2{main, cross.value_or(child.GetPosition().y)});
    else
        child.SetPosition(Vec2{cross.value_or(child.GetPosition().x), kind == Kind::Vertical ? -main : main});
}

void ListLayout::Arrange()
{
    const bool horizontal = m_arrangement.kind == Kind::Horizontal;
    const float pitch = horizontal ? m_arrangement.pitch.x : m_arrangement.pitch.y;
    const auto children = GetObject().GetChildren();
    auto remaining =
        static_cast<int>(std::ranges::count_if(children, [](const auto& child) { return child->IsActiveSelf(); }));
    float main = m_arrangement.margin;
    int column = 0;
    int columns = m_arrangement.columns; // of the current row
    for (const auto& child : children) {
        if (!child->IsActiveSelf())
            continue;
        // Two children left for three columns are centred as two: with a pitch of 100 they get -50
        // and 50, not -100 and 0.
        if (column == 0 && m_arrangement.centreLastRow)
            columns = std::min(remaining, m_arrangement.columns);
        const Vec3& scale = child->GetScale();
        const float length = horizontal ? child->GetSize().x * scale.x : child->GetSize().y * scale.y;
        std::optional<float> cross;
        if (m_arrangement.columns > 1)
            cross = (static_cast<float>(column) - static_cast<float>(columns - 1) / 2) * m_arrangement.pitch.x;
        // `main` is the near edge of the child, hence the half length.
        PositionChild(*child, m_arrangement.kind, main + length / 2, cross);
        --remaining;
        if (++column < m_arrangement.columns)
            continue;
        column = 0;
        main += pitch > 0 ? pitch : length + m_arrangement.gap;
    }
}

} // namespace lantern
