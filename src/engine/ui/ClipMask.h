// Clipping mask: cuts the children off at the rectangle of their object, such as the viewport of a list.
#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Geometry.h"

namespace lantern {

class ClipMask : public Component
{
public:
    void SetFade(Vec2 fade) { m_fade = fade; } // widths at the left (x) and right side (y) in which children fade out

    void OnDraw(Painter& painter) override;
    void OnDrawAfter(Painter& painter) override;

private:
    Vec2 m_fade;
};

} // namespace lantern
