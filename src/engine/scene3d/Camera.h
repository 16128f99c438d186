// Perspective camera of the 3D scene. It looks towards larger z, and down by the rotation of its object around x.
#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Geometry.h"

#include <optional>

namespace lantern {

// The projection of the scene onto the canvas in one frame.
class CameraView
{
public:
    CameraView() = default;
    // `area` is the part of the canvas that shows the scene; the field of view is its height in degrees.
    CameraView(const Vec3& position, float pitch, float fieldOfView, const Box& area);

    struct Point
    {
        Vec2 position;   // on the canvas
        float scale = 0; // canvas units per world unit; 0 behind the camera
        float depth = 0; // distance from the camera in its direction
    };
    Point Project(const Vec3& position) const;

    struct Ray
    {
        Vec3 origin;
        Vec3 direction; // of length 1
    };
    Ray GetRay(Vec2 position) const;
    // The point of the ground at this position of the canvas; none in the sky.
    std::optional<Vec3> FindGround(Vec2 position) const;

    // From world units around `position` to the canvas: for sprites that face the camera, and for small ones
    // that lie on the ground, with y away from the camera.
    Transform2D GetBillboardTransform(const Vec3& position) const;
    Transform2D GetGroundTransform(const Vec3& position) const;

    const Box& GetArea() const { return m_area; }

private:
    Vec3 m_position;
    float m_sine = 0;
    float m_cosine = 1;
    float m_focalLength = 1; // canvas units per world unit at a distance of 1
    Box m_area;
};

class Camera : public Component
{
public:
    void SetFieldOfView(float degrees) { m_fieldOfView = degrees; }

    CameraView GetView() const;

private:
    float m_fieldOfView = 60;
};

} // namespace lantern
