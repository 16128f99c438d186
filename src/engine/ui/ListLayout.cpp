#include "engine/ui/ListLayout.h"

#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace lantern {

// Across, a child of a list or a strip stands where its layout puts it.
void ListLayout::Place(SceneObject& child, Kind kind, float along, std::optional<float> across)
{
    const Vec2 anchor = kind == Kind::Strip ? Vec2{0, 0.5f} : Vec2{0.5f, kind == Kind::Rows ? 1.0f : 0.0f};
    if (child.GetAnchorMin() != anchor || child.GetAnchorMax() != anchor)
        child.SetAnchors(anchor, anchor);
    if (kind == Kind::Strip)
        child.SetPosition(Vec2{along, across.value_or(child.GetPosition().y)});
    else
        child.SetPosition(Vec2{across.value_or(child.GetPosition().x), kind == Kind::Rows ? -along : along});
}

void ListLayout::Arrange()
{
    const bool strip = m_arrangement.kind == Kind::Strip;
    const float pitch = strip ? m_arrangement.pitch.x : m_arrangement.pitch.y;
    const auto children = GetObject().GetChildren();
    auto left =
        static_cast<int>(std::ranges::count_if(children, [](const auto& child) { return child->IsActiveSelf(); }));
    float along = m_arrangement.margin;
    int column = 0;
    int beside = m_arrangement.columns; // in this row
    for (const auto& child : children) {
        if (!child->IsActiveSelf())
            continue;
        if (column == 0 && m_arrangement.bMiddle)
            beside = std::min(left, m_arrangement.columns);
        const Vec3& scale = child->GetScale();
        const float length = strip ? child->GetSize().x * scale.x : child->GetSize().y * scale.y;
        std::optional<float> across;
        if (m_arrangement.columns > 1)
            across = (static_cast<float>(column) - static_cast<float>(beside - 1) / 2) * m_arrangement.pitch.x;
        Place(*child, m_arrangement.kind, along + length / 2, across);
        --left;
        if (++column < m_arrangement.columns)
            continue;
        column = 0;
        along += pitch > 0 ? pitch : length + m_arrangement.gap;
    }
}

} // namespace lantern
