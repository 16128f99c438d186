#include "engine/scene3d/Skyline.h"

#include "engine/scene/SceneObject.h"
#include "engine/scene3d/Camera.h"

#include <algorithm>

namespace lantern {

namespace {
constexpr Vec3 Parallax{0.75f, 0, 0.3f};
constexpr float FadeHeight = 1.5f; // in which the ground fades into the night
} // namespace

void Skyline::DrawLayer(Painter& painter, Layer3D, const CameraView* view)
{
    if (!view)
        return;
    const Vec3 position = GetObject().GetWorldPosition() + view->GetRay({}).origin * Parallax;
    const CameraView::Point foot = view->Project(position);
    const Box& area = view->GetArea();
    const float fade = FadeHeight * foot.scale;
    const float sky = foot.position.y + fade;
    painter.SetTransform({});
    painter.DrawGradient({{area.corner.x, foot.position.y}, {area.size.x, fade}}, m_night, m_night.WithAlpha(0));
    painter.DrawBox({{area.corner.x, sky}, {area.size.x, std::max(area.corner.y + area.size.y - sky, 0.0f)}}, m_night);
    painter.SetTransform(view->GetBillboardTransform(position));
    painter.DrawSprite(*m_sprite, m_box, m_light);
}

} // namespace lantern
