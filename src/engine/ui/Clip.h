// Clips the children to the rectangle of their object, such as the viewport of a list.
#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Geometry.h"

namespace lantern {

class Clip : public Component
{
public:
    void SetFade(Vec2 fade) { m_fade = fade; } // distance from the left and right side in which children fade out

    void OnDraw(Painter& painter) override;
    void OnDrawAfter(Painter& painter) override;

private:
    Vec2 m_fade;
};

} // namespace lantern
