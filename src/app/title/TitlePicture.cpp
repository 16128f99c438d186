#include "app/title/TitlePicture.h"

#include "engine/device/Clock.h"
#include "engine/draw/Painter.h"
#include "engine/draw/SpriteAtlas.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace lantern {

namespace {

constexpr int Lanterns = 9;
constexpr int Sparks = 22;
constexpr float Horizon = 330;  // canvas units above the middle: lanterns appear behind the mountain
constexpr float Margin = 1.05f; // for the swaying

// The phase of a repeating motion, from 0 to 1.
float GetPhase(float seconds, float start = 0)
{
    return static_cast<float>(std::fmod(Clock::Get().GetTime() / seconds + start, 1.0));
}

float Wave(float seconds, float start = 0)
{
    return std::sin(GetPhase(seconds, start) * 2 * std::numbers::pi_v<float>);
}

// A constant pseudo-random number from 0 to 1 for a property of a lantern or spark.
float Hash(int number, int property)
{
    const float value = std::sin(static_cast<float>(number * 127 + property * 311) * 12.9898f) * 43758.547f;
    return value - std::floor(value);
}

Box MakeBox(Vec2 middle, Vec2 size)
{
    return {middle - size * 0.5f, size};
}

} // namespace

void TitlePicture::OnCreate()
{
    m_lantern = SpriteAtlas::Get("Effects").Find("skylantern.flame");
    m_spark = SpriteAtlas::Get("Effects").Find("spark4.moon");
    m_glow = SpriteAtlas::Get("Effects").Find("glow.flame");
    GetObject().SetScale(Margin);
}

void TitlePicture::OnUpdate()
{
    GetObject().SetPosition(Vec2{Wave(23), Wave(17)} * 20);
}

void TitlePicture::OnDraw(Painter& painter)
{
    if (!m_lantern || !m_spark || !m_glow)
        return;
    for (int i = 0; i < Sparks; ++i)
        DrawSpark(painter, i);
    for (int i = 0; i < Lanterns; ++i)
        DrawLantern(painter, i);
}

// Rises from the horizon, shrinks, and restarts.
void TitlePicture::DrawLantern(Painter& painter, int number) const
{
    const float progress = GetPhase(26 + 14 * Hash(number, 1), Hash(number, 2));
    const float size = (150 + 110 * Hash(number, 3)) * (1 - 0.6f * progress);
    const Vec2 position{(Hash(number, 4) - 0.5f) * 1000 + 40 * Wave(9, Hash(number, 5)), Horizon + progress * 760};
    const float opacity = std::min({progress * 8, (1 - progress) * 3, 1.0f});
    painter.DrawSprite(*m_glow, MakeBox(position, {size * 1.4f, size * 1.4f}), Colour{1, 0.8f, 0.5f, 0.35f * opacity},
                       Blend::Additive);
    painter.DrawSprite(*m_lantern, MakeBox(position, {size, size}), Colour{1, 1, 1, opacity});
}

void TitlePicture::DrawSpark(Painter& painter, int number) const
{
    const float light = std::max(0.0f, Wave(3 + 4 * Hash(number, 6), Hash(number, 7)));
    const Vec2 position{(Hash(number, 8) - 0.5f) * 1060, Horizon + 60 + Hash(number, 9) * 560};
    const float size = 14 + 22 * Hash(number, 10) * light;
    painter.DrawSprite(*m_spark, MakeBox(position, {size, size}), Colour{1, 1, 1, light * light}, Blend::Additive);
}

} // namespace lantern
