// Base of visible widgets: texts, images, gradients. They have a colour, which tints sprites.
#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Geometry.h"

#include <algorithm>

namespace lantern {

class Graphic : public Component
{
public:
    const Colour& GetColour() const { return m_colour; }
    void SetColour(const Colour& colour) { m_colour = colour.WithAlpha(std::clamp(colour.a, 0.0f, 1.0f)); }
    void SetAlpha(float alpha) { SetColour(m_colour.WithAlpha(alpha)); }

private:
    Colour m_colour;
};

} // namespace lantern
