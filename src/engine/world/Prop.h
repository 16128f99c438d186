// An upright prop, such as a tree or a lamp. It becomes translucent while it hides a model.
#pragma once

#include "engine/world/WorldDrawable.h"

namespace lantern {

class Prop : public WorldDrawable
{
public:
    // `box`: of the sprite around its foot, in world units.
    Prop(const Sprite* sprite, const Box& box, bool hasShadow);

    void SetColour(const Colour& colour) { m_colour = colour; }

    void OnUpdate() override;

    unsigned GetLayers() const override;
    void DrawLayer(Painter& painter, WorldLayer layer, const CameraView* view) override;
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
