// Cuts off what reaches beyond the rectangle of its object: the window of a list, the frame of a portrait.
#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Geometry.h"

namespace lantern {

class Clip : public Component
{
public:
    void SetFade(Vec2 fade) { m_fade = fade; } // how long before the left and the right side things begin to fade

    void OnDraw(Painter& painter) override;
    void OnDrawAfter(Painter& painter) override;

private:
    Vec2 m_fade;
};

} // namespace lantern
