#include "engine/world/Skyline.h"

#include "engine/scene/SceneObject.h"
#include "engine/world/Camera.h"

#include <algorithm>

namespace lantern {

namespace {
constexpr Vec3 ShareOfWay{0.75f, 0, 0.3f};
constexpr float Dusk = 1.5f; // so high the ground still shines through the night
} // namespace

void Skyline::DrawLayer(Painter& painter, WorldLayer, const CameraView* view)
{
    if (!view)
        return;
    const Vec3 place = GetObject().GetWorldPosition() + view->GetRay({}).origin * ShareOfWay;
    const CameraView::Point foot = view->Project(place);
    const Box& area = view->GetArea();
    const float dusk = Dusk * foot.scale;
    const float sky = foot.place.y + dusk;
    painter.SetTransform({});
    painter.DrawGradient({{area.corner.x, foot.place.y}, {area.size.x, dusk}}, m_night, m_night.WithAlpha(0));
    painter.DrawBox({{area.corner.x, sky}, {area.size.x, std::max(area.corner.y + area.size.y - sky, 0.0f)}}, m_night);
    painter.SetTransform(view->GetBillboardTransform(place));
    painter.DrawSprite(*m_sprite, m_box, m_light);
}

} // namespace lantern
