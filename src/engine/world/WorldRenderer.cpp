#include "engine/world/WorldRenderer.h"

#include "engine/device/Clock.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace lantern {

void WorldRenderer::OnCreate()
{
    GetObject().DisableChildDrawing();
}

void WorldRenderer::OnLateUpdate()
{
    constexpr unsigned framesBetweenLooks = 8;
    if (!m_camera || Clock::Get().GetFrame() % framesBetweenLooks != 0)
        return;
    const CameraView view = m_camera->GetView();
    CollectAll(view);
    FadeCovers(view);
}

void WorldRenderer::OnDraw(Painter& painter)
{
    if (!m_camera)
        return;
    const CameraView view = m_camera->GetView();
    painter.SetTransform({});
    painter.PushClip(view.GetArea());

    CollectAll(view);
    std::ranges::sort(m_items, std::less(), [](const Item& item) {
        const WorldLayer step = std::min(item.layer, WorldLayer::Behind); // what stands takes turns
        return std::tuple(step, -item.depth, item.layer, item.place);
    });
    for (const Item& item : m_items) {
        const Place& place = m_places[item.place];
        const Transform2D there =
            LiesFlat(item.layer) ? view.GetGroundTransform(place.point) : view.GetBillboardTransform(place.point);
        painter.SetTransform(there * place.shape);
        painter.PushOpacity(place.opacity);
        item.drawable->DrawLayer(painter, item.layer, &view);
        painter.PopOpacity();
    }
    painter.PopClip();
}

void WorldRenderer::CollectAll(const CameraView& view)
{
    m_places.clear();
    m_items.clear();
    for (const auto& child : GetObject().GetChildren())
        Collect(*child, {.point = GetObject().GetWorldPosition()}, view);
}

// Objects have their places in space, but whatever is drawn faces the camera: of their turns only the one around z
// counts, and whether they look to the other side.
void WorldRenderer::Collect(const SceneObject& object, const Place& outer, const CameraView& view)
{
    if (!object.IsActive() || object.GetOpacity() <= 0)
        return;
    const Vec3& turn = object.GetRotation();
    const Vec3& scale = object.GetScale();
    const float side = std::cos(turn.y * RadiansPerDegree) < -0.01f ? -1.0f : 1.0f;
    const Place place{.point = outer.point + outer.scale * object.GetPosition(),
                      .scale = outer.scale * scale,
                      .shape =
                          outer.shape * Transform2D::Rotate(turn.z) * Transform2D::Scale({scale.x * side, scale.y}),
                      .opacity = outer.opacity * object.GetOpacity()};
    for (const auto& component : object.GetComponents()) {
        auto* drawable = component->IsEnabled() ? dynamic_cast<WorldDrawable*>(component.get()) : nullptr;
        if (!drawable)
            continue;
        const float depth = view.Project(place.point).depth;
        const unsigned layers = drawable->GetLayers();
        for (unsigned layer = 0; layers >> layer; ++layer)
            if (layers >> layer & 1 && (depth > 0 || static_cast<WorldLayer>(layer) == WorldLayer::Ground))
                m_items.push_back({drawable, static_cast<WorldLayer>(layer), depth, m_places.size()});
    }
    m_places.push_back(place);
    for (const auto& child : object.GetChildren())
        Collect(*child, place, view);
}

// Makes props transparent that hide a figure.
void WorldRenderer::FadeCovers(const CameraView& view) const
{
    for (const Item& item : m_items) {
        const Box cover = item.layer == WorldLayer::Body ? item.drawable->GetOcclusionBox() : Box();
        if (cover.size.x <= 0)
            continue;
        const Vec3& foot = m_places[item.place].point;
        const CameraView::Point there = view.Project(foot);
        const Vec2 side{m_places[item.place].shape.a < 0 ? -1.0f : 1.0f, 1}; // of a mirrored one
        const bool covers = std::ranges::any_of(m_items, [&](const Item& other) {
            if (other.layer != WorldLayer::Body || other.depth <= item.depth || !other.drawable->FadesOccluders())
                return false;
            const CameraView::Point hidden = view.Project(m_places[other.place].point + Vec3{0, 1, 0});
            return cover.Contains((hidden.place - there.place) * side * (1 / there.scale));
        });
        item.drawable->SetOccluding(covers);
    }
}

} // namespace lantern
