// The camera of the world. It looks towards larger z, and down by the rotation of its object around x.
#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Geometry.h"

#include <optional>

namespace lantern {

// How the world lies on the canvas in one moment.
class CameraView
{
public:
    CameraView() = default;
    // `area` is the part of the canvas that shows the world; the field of view is its height in degrees.
    CameraView(const Vec3& position, float pitch, float fieldOfView, const Box& area);

    struct Point
    {
        Vec2 place;      // on the canvas
        float scale = 0; // canvas units for a unit of the world there; 0 behind the camera
        float depth = 0; // distance from the camera, straight ahead
    };
    Point Project(const Vec3& place) const;

    struct Ray
    {
        Vec3 origin;
        Vec3 direction; // of length 1
    };
    Ray GetRay(Vec2 place) const;
    // Where the ground is seen at a place of the canvas; none in the sky.
    std::optional<Vec3> FindGround(Vec2 place) const;

    // For something upright that faces the camera, and for something small that lies on the ground with y away from the
    // viewer. Both measure in units of the world from `place`.
    Transform2D GetBillboardTransform(const Vec3& place) const;
    Transform2D GetGroundTransform(const Vec3& place) const;

    const Box& GetArea() const { return m_area; }

private:
    Vec3 m_position;
    float m_sine = 0;
    float m_cosine = 1;
    float m_focus = 1; // canvas units for a unit of the world at a distance of 1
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
