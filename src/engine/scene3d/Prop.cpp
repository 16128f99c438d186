#include "engine/scene3d/Prop.h"

#include "engine/device/Clock.h"
#include "engine/scene3d/Ground.h"

#include <algorithm>

namespace lantern {

namespace {
constexpr float OccludingOpacity = 0.35f;
constexpr float FadePerSecond = 4;
constexpr float ShadowSize = 0.66f; // relative to a hero's
constexpr float ShadowOpacity = 0.76f;
} // namespace

Prop::Prop(const Sprite* sprite, const Box& box, bool hasShadow) : m_sprite(sprite), m_box(box), m_hasShadow(hasShadow)
{
    const Vec2 unit{box.size.x / sprite->size.x, box.size.y / sprite->size.y};
    m_occlusionBox = {box.corner + sprite->trimmed.corner * unit, sprite->trimmed.size * unit};
}

void Prop::OnUpdate()
{
    const float step = FadePerSecond * static_cast<float>(Clock::Get().GetDelta());
    m_opacity = m_isOccluding ? std::max(m_opacity - step, OccludingOpacity) : std::min(m_opacity + step, 1.0f);
}

unsigned Prop::GetLayers() const
{
    return Bit(Layer3D::Body) | (m_hasShadow ? Bit(Layer3D::Shadow) : 0);
}

void Prop::DrawLayer(Painter& painter, Layer3D layer, const CameraView*)
{
    if (layer == Layer3D::Shadow)
        DrawShadow(painter, ShadowSize * m_box.size.x / m_sprite->size.x, ShadowOpacity * m_opacity);
    else
        painter.DrawSprite(*m_sprite, m_box, m_colour.WithAlpha(m_opacity));
}

} // namespace lantern
