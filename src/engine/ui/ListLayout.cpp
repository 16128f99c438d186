#include "engine/ui/ListLayout.h"

#include "engine/scene/SceneObject.h"

namespace lantern {

namespace {

// Hangs a child with its middle at `place`, counted from a point of its parent's edge.
void Place(SceneObject& child, Vec2 anchor, Vec2 place)
{
    if (child.GetAnchorMin() != anchor || child.GetAnchorMax() != anchor)
        child.SetAnchors(anchor, anchor);
    child.SetPosition(place);
}

} // namespace

void ListLayout::Arrange()
{
    const bool strip = m_order.kind == Kind::Strip;
    const bool upwards = m_order.kind == Kind::Upwards;
    float along = m_order.margin;
    int column = 0;
    for (const auto& child : GetObject().GetChildren()) {
        if (!child->IsActiveSelf())
            continue;
        const Vec2 size = child->GetSize() * Vec2{child->GetScale().x, child->GetScale().y};
        const float length = strip ? size.x : size.y;
        const float pitch = strip ? m_order.pitch.x : m_order.pitch.y;
        const float middle = along + length / 2;
        const float across =
            (static_cast<float>(column) - static_cast<float>(m_order.columns - 1) / 2) * m_order.pitch.x;
        if (strip)
            Place(*child, {0, 0.5f}, {middle, 0});
        else
            Place(*child, {0.5f, upwards ? 0.0f : 1.0f}, {across, upwards ? middle : -middle});
        if (++column < m_order.columns)
            continue;
        column = 0;
        along += pitch > 0 ? pitch : length + m_order.gap;
    }
}

} // namespace lantern
