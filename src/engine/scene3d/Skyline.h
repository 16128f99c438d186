// The background of a battlefield: a sprite on the horizon with parallax, and the night sky behind it. The sprite
// follows a share of the camera's movement.
#pragma once

#include "engine/scene3d/Drawable3D.h"

namespace lantern {

class Skyline : public Drawable3D
{
public:
    // `box`: of the sprite around its foot, in world units. `light`: colour of the sprite; `night`: of the sky.
    Skyline(const Sprite* sprite, const Box& box, const Colour& light, const Colour& night)
        : m_sprite(sprite),
          m_box(box),
          m_light(light),
          m_night(night)
    {
    }

    unsigned GetLayers() const override { return Bit(Layer3D::Decal); } // on the ground, below all shadows
    void DrawLayer(Painter& painter, Layer3D layer, const CameraView* view) override;

private:
    const Sprite* m_sprite;
    Box m_box;
    Colour m_light;
    Colour m_night;
};

} // namespace lantern
