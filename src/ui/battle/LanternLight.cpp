#include "ui/battle/LanternLight.h"

#include "engine/scene3d/AnimatedModel.h"

#include <array>
#include <cmath>
#include <numbers>

namespace lantern {

unsigned LanternLight::GetLayers() const
{
    return m_kind != None && m_model.GetModel() ? Bit(Layer3D::Light) : 0;
}

// Lights of a whole party overlap and cover large areas. Without a graphics card, plain colours are much faster there
// than a texture.
void LanternLight::DrawLayer(Painter& painter, Layer3D, const CameraView*)
{
    constexpr float strength = 0.5f;
    // From the edge inwards. Components above 1 add light; otherwise blue ground would become grey.
    struct Ring
    {
        float radius;
        Colour colour;
    };
    constexpr std::array warm{Ring{1, {1, 0.5f, 0.4f, 0}}, Ring{0.7f, {1.2f, 0.56f, 0.4f, 0.17f}},
                              Ring{0.4f, {1.3f, 0.67f, 0.31f, 0.34f}}, Ring{0, {1.35f, 0.84f, 0.33f, 0.62f}}};
    constexpr std::array red{Ring{1, {1, 0.1f, 0.3f, 0}}, Ring{0.7f, {1.2f, 0.1f, 0.28f, 0.2f}},
                             Ring{0.4f, {1.3f, 0.12f, 0.24f, 0.42f}}, Ring{0, {1.35f, 0.2f, 0.24f, 0.7f}}};
    const auto& rings = m_kind == Red ? red : warm;
    constexpr int sides = 16;
    const float scale = m_model.GetModel()->GetUnit();
    const float opacity = strength * m_model.GetColour().a;
    const Vec2 middle{70 * scale, 0}; // in front of the feet
    const Vec2 radius = Vec2{420, 210 / GroundForeshortening} * scale;
    const auto corner = [&](const Ring& ring, int side) {
        const float angle = static_cast<float>(side) * 2 * std::numbers::pi_v<float> / sides;
        return Painter::Corner{middle + Vec2{std::cos(angle), std::sin(angle)} * radius * ring.radius,
                               {},
                               ring.colour.WithAlpha(ring.colour.a * opacity)};
    };
    for (size_t i = 1; i < rings.size(); ++i)
        for (int side = 0; side < sides; ++side)
            painter.DrawQuad(nullptr, {corner(rings[i - 1], side), corner(rings[i - 1], side + 1),
                                       corner(rings[i], side + 1), corner(rings[i], side)});
}

} // namespace lantern
