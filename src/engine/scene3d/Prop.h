// An upright prop, such as a tree or a lamp. It becomes translucent while it hides a model.
#pragma once

#include "engine/scene3d/Drawable3D.h"

namespace lantern {

class Prop : public Drawable3D
{
public:
    // `box`: of the sprite around its foot, in world units.
    Prop(const Sprite* sprite, const Box& box, bool hasShadow);

    void SetColour(const Colour& colour) { m_colour = colour; }

    void OnUpdate() override;

    unsigned GetLayers() const override;
    void DrawLayer(Painter& painter, Layer3D layer, const CameraView* view) override;
    Box GetOcclusionBox() const override { return m_occlusionBox; }
    void SetOccluding(bool occluding) override { m_isOccluding = occluding; }

private:
    const Sprite* m_sprite;
    Box m_box;
    Box m_occlusionBox;
    Colour m_colour;
    bool m_hasShadow;
    bool m_isOccluding = false;
    float m_opacity = 1;
};

} // namespace lantern
