#include "engine/ui/Gradient.h"

#include "engine/draw/Painter.h"
#include "engine/scene/SceneObject.h"

namespace lantern {

void Gradient::OnDraw(Painter& painter)
{
    const Box box = GetObject().GetBox();
    const auto draw = [&](const Stop& from, const Stop& to) {
        const float top = box.corner.y + box.size.y * (1 - from.position);
        const float bottom = box.corner.y + box.size.y * (1 - to.position);
        const Colour& colour = GetColour();
        if (top > bottom)
            painter.DrawGradient({{box.corner.x, bottom}, {box.size.x, top - bottom}},
                                 colour.WithAlpha(colour.a * from.alpha), colour.WithAlpha(colour.a * to.alpha));
    };
    if (m_stops.empty())
        return;
    draw({0, m_stops.front().alpha}, m_stops.front());
    for (size_t i = 1; i < m_stops.size(); ++i)
        draw(m_stops[i - 1], m_stops[i]);
    draw(m_stops.back(), {1, m_stops.back().alpha});
}

} // namespace lantern
