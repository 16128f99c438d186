// Base of everything that is drawn in the 3D scene: models, props, effects, decals. It can also be part of a screen,
// where the scale of its object is the size of a world unit.
#pragma once

#include "engine/draw/Painter.h"
#include "engine/scene/Component.h"
#include "engine/scene/Geometry.h"

namespace lantern {

class CameraView;

// The scene is drawn layer by layer: first those on the ground, then auras, so that no wing hides a neighbour's face.
// The last three are drawn together, from far to near.
enum class Layer3D
{
    Ground,
    Decal,
    Light,
    Shadow,
    Aura,
    Behind, // a body
    Body,
    InFront // a body
};

constexpr bool IsOnGround(Layer3D layer)
{
    return layer <= Layer3D::Shadow;
}

// Factor by which depths on the ground look shorter from the battle camera.
constexpr float GroundForeshortening = 0.71f;

class Drawable3D : public Component
{
public:
    // Bit mask of the layers in which it draws.
    virtual unsigned GetLayers() const = 0;
    static constexpr unsigned Bit(Layer3D layer) { return 1u << static_cast<unsigned>(layer); }

    // In world units from the object's position; y points upwards, or away from the camera in layers on the
    // ground. That is only an approximation on the ground, so large objects use the view. It is null in a screen.
    virtual void DrawLayer(Painter& painter, Layer3D layer, const CameraView* view) = 0;

    // The area in which it hides models behind it, relative to its position; empty if it hides none.
    virtual Box GetOcclusionBox() const { return {}; }
    virtual void SetOccluding(bool) {}                    // whether it hides one at the moment
    virtual bool FadesOccluders() const { return false; } // props that hide it become translucent

    void OnDraw(Painter& painter) final;
};

} // namespace lantern
