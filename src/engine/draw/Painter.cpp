#include "engine/draw/Painter.h"

namespace lantern {

void Painter::PushOpacity(float opacity)
{
    m_opacities.push_back(m_opacities.empty() ? opacity : m_opacities.back() * opacity);
}

void Painter::PopOpacity()
{
    m_opacities.pop_back();
}

} // namespace lantern
