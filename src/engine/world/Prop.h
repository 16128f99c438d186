// A tree, a lamp, a stall: stands on the ground, and becomes transparent when it hides a figure.
#pragma once

#include "engine/world/WorldDrawable.h"

namespace lantern {

class Prop : public WorldDrawable
{
public:
    // The box says where the picture stands around the foot, in units of the world.
    Prop(const Sprite* sprite, const Box& box, bool hasShadow);

    void SetColour(const Colour& colour) { m_colour = colour; }

    void OnUpdate() override;

    unsigned GetLayers() const override;
    void DrawLayer(Painter& painter, WorldLayer layer, const CameraView* view) override;
    Box GetOcclusionBox() const override { return m_cover; }
    void SetOccluding(bool covering) override { m_isCovering = covering; }

private:
    const Sprite* m_sprite;
    Box m_box;
    Box m_cover;
    Colour m_colour;
    bool m_hasShadow;
    bool m_isCovering = false;
    float m_opacity = 1;
};

} // namespace lantern
