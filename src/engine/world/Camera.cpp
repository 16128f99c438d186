#include "engine/world/Camera.h"

#include "engine/scene/Scene.h"

#include <cmath>

namespace lantern {

namespace {
constexpr float Nearest = 0.1f;
} // namespace

CameraView::CameraView(const Vec3& position, float pitch, float fieldOfView, const Box& area)
    : m_position(position),
      m_sine(std::sin(pitch * RadiansPerDegree)),
      m_cosine(std::cos(pitch * RadiansPerDegree)),
      m_focus(area.size.y / 2 / std::tan(fieldOfView / 2 * RadiansPerDegree)),
      m_area(area)
{
}

CameraView::Point CameraView::Project(const Vec3& place) const
{
    const Vec3 way = place - m_position;
    const float depth = way.z * m_cosine - way.y * m_sine;
    if (depth < Nearest)
        return {.depth = depth};
    const float scale = m_focus / depth;
    return {m_area.Middle() + Vec2{way.x, way.y * m_cosine + way.z * m_sine} * scale, scale, depth};
}

CameraView::Ray CameraView::GetRay(Vec2 place) const
{
    const Vec2 aside = (place - m_area.Middle()) * (1 / m_focus);
    const Vec3 way{aside.x, aside.y * m_cosine - m_sine, aside.y * m_sine + m_cosine};
    return {m_position, way * (1 / way.Length())};
}

std::optional<Vec3> CameraView::FindGround(Vec2 place) const
{
    const Ray ray = GetRay(place);
    const float distance = -ray.origin.y / ray.direction.y;
    if (!(distance > 0))
        return std::nullopt;
    return ray.origin + ray.direction * distance;
}

Transform2D CameraView::GetBillboardTransform(const Vec3& place) const
{
    const Point point = Project(place);
    return {point.scale, 0, 0, point.scale, point.place.x, point.place.y};
}

// The slope of the projection in this place stands for all that lies near it.
Transform2D CameraView::GetGroundTransform(const Vec3& place) const
{
    const Point point = Project(place);
    const Vec2 aside = (point.place - m_area.Middle()) * (m_cosine / point.depth);
    return {point.scale, 0, -aside.x, point.scale * m_sine - aside.y, point.place.x, point.place.y};
}

CameraView Camera::GetView() const
{
    const Vec2 canvas = Scene::Get().GetRoot().GetSize();
    const Box area{canvas * -0.5f, canvas};
    return CameraView(GetObject().GetWorldPosition(), GetObject().GetRotation().x, m_fieldOfView, area);
}

} // namespace lantern
