#include "engine/scene3d/Renderer3D.h"

#include "engine/device/Clock.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace lantern {

void Renderer3D::OnCreate()
{
    GetObject().DisableChildDrawing();
}

void Renderer3D::OnLateUpdate()
{
    constexpr unsigned frameInterval = 8;
    if (!m_camera || Clock::Get().GetFrame() % frameInterval != 0)
        return;
    const CameraView view = m_camera->GetView();
    CollectAll(view);
    FadeOccluders(view);
}

void Renderer3D::OnDraw(Painter& painter)
{
    if (!m_camera)
        return;
    const CameraView view = m_camera->GetView();
    painter.SetTransform({});
    painter.PushClip(view.GetArea());

    CollectAll(view);
    std::ranges::sort(m_items, std::less(), [](const Item& item) {
        const Layer3D group = std::min(item.layer, Layer3D::Behind); // the last three layers are one group
        return std::tuple(group, -item.depth, item.layer, item.transform);
    });
    for (const Item& item : m_items) {
        const Transform3D& transform = m_transforms[item.transform];
        const Transform2D toCanvas = IsOnGround(item.layer) ? view.GetGroundTransform(transform.position)
                                                            : view.GetBillboardTransform(transform.position);
        painter.SetTransform(toCanvas * transform.sprite);
        painter.PushOpacity(transform.opacity);
        item.drawable->DrawLayer(painter, item.layer, &view);
        painter.PopOpacity();
    }
    painter.PopClip();
}

void Renderer3D::CollectAll(const CameraView& view)
{
    m_transforms.clear();
    m_items.clear();
    for (const auto& child : GetObject().GetChildren())
        Collect(*child, {.position = GetObject().GetWorldPosition()}, view);
}

// Everything faces the camera. So of the rotations, only that around z is drawn, and whether the object is mirrored.
void Renderer3D::Collect(const SceneObject& object, const Transform3D& parent, const CameraView& view)
{
    if (!object.IsActive() || object.GetOpacity() <= 0)
        return;
    const Vec3& rotation = object.GetRotation();
    const Vec3& scale = object.GetScale();
    const float mirroring = std::cos(rotation.y * RadiansPerDegree) < -0.01f ? -1.0f : 1.0f;
    const Transform3D transform{.position = parent.position + parent.scale * object.GetPosition(),
                                .scale = parent.scale * scale,
                                .sprite = parent.sprite * Transform2D::Rotate(rotation.z) *
                                          Transform2D::Scale({scale.x * mirroring, scale.y}),
                                .opacity = parent.opacity * object.GetOpacity()};
    for (const auto& component : object.GetComponents()) {
        auto* drawable = component->IsEnabled() ? dynamic_cast<Drawable3D*>(component.get()) : nullptr;
        if (!drawable)
            continue;
        const float depth = view.Project(transform.position).depth;
        const unsigned layers = drawable->GetLayers();
        for (unsigned layer = 0; layers >> layer; ++layer)
            if (layers >> layer & 1 && (depth > 0 || static_cast<Layer3D>(layer) == Layer3D::Ground))
                m_items.push_back({drawable, static_cast<Layer3D>(layer), depth, m_transforms.size()});
    }
    m_transforms.push_back(transform);
    for (const auto& child : object.GetChildren())
        Collect(*child, transform, view);
}

// Makes props translucent that hide a model.
void Renderer3D::FadeOccluders(const CameraView& view) const
{
    for (const Item& item : m_items) {
        const Box box = item.layer == Layer3D::Body ? item.drawable->GetOcclusionBox() : Box();
        if (box.size.x <= 0)
            continue;
        const Vec3& foot = m_transforms[item.transform].position;
        const CameraView::Point projected = view.Project(foot);
        const Vec2 mirroring{m_transforms[item.transform].sprite.a < 0 ? -1.0f : 1.0f, 1};
        const bool occludes = std::ranges::any_of(m_items, [&](const Item& other) {
            if (other.layer != Layer3D::Body || other.depth <= item.depth || !other.drawable->FadesOccluders())
                return false;
            const CameraView::Point hidden = view.Project(m_transforms[other.transform].position + Vec3{0, 1, 0});
            return box.Contains((hidden.position - projected.position) * mirroring * (1 / projected.scale));
        });
        item.drawable->SetOccluding(occludes);
    }
}

} // namespace lantern
