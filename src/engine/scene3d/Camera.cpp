#include "engine/scene3d/Camera.h"

#include "engine/scene/Scene.h"

#include <cmath>

namespace lantern {

namespace {
constexpr float MinDepth = 0.1f;
} // namespace

CameraView::CameraView(const Vec3& position, float pitch, float fieldOfView, const Box& area)
    : m_position(position),
      m_sine(std::sin(pitch * RadiansPerDegree)),
      m_cosine(std::cos(pitch * RadiansPerDegree)),
      m_focalLength(area.size.y / 2 / std::tan(fieldOfView / 2 * RadiansPerDegree)),
      m_area(area)
{
}

CameraView::Point CameraView::Project(const Vec3& position) const
{
    const Vec3 delta = position - m_position;
    const float depth = delta.z * m_cosine - delta.y * m_sine;
    if (depth < MinDepth)
        return {.depth = depth};
    const float scale = m_focalLength / depth;
    return {m_area.Middle() + Vec2{delta.x, delta.y * m_cosine + delta.z * m_sine} * scale, scale, depth};
}

CameraView::Ray CameraView::GetRay(Vec2 position) const
{
    const Vec2 offset = (position - m_area.Middle()) * (1 / m_focalLength);
    const Vec3 direction{offset.x, offset.y * m_cosine - m_sine, offset.y * m_sine + m_cosine};
    return {m_position, direction * (1 / direction.Length())};
}

std::optional<Vec3> CameraView::FindGround(Vec2 position) const
{
    const Ray ray = GetRay(position);
    const float distance = -ray.origin.y / ray.direction.y;
    if (!(distance > 0))
        return std::nullopt;
    return ray.origin + ray.direction * distance;
}

Transform2D CameraView::GetBillboardTransform(const Vec3& position) const
{
    const Point point = Project(position);
    return {point.scale, 0, 0, point.scale, point.position.x, point.position.y};
}

// The derivative of the projection there, which is exact enough nearby.
Transform2D CameraView::GetGroundTransform(const Vec3& position) const
{
    const Point point = Project(position);
    const Vec2 offset = (point.position - m_area.Middle()) * (m_cosine / point.depth);
    return {point.scale, 0, -offset.x, point.scale * m_sine - offset.y, point.position.x, point.position.y};
}

CameraView Camera::GetView() const
{
    const Vec2 canvas = Scene::Get().GetRoot().GetSize();
    const Box area{canvas * -0.5f, canvas};
    return CameraView(GetObject().GetWorldPosition(), GetObject().GetRotation().x, m_fieldOfView, area);
}

} // namespace lantern
