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

// How much of the present round has passed, 0 to 1. The game may have run for days.
float Round(float seconds, float start = 0)
{
    return static_cast<float>(std::fmod(Clock::Get().GetTime() / seconds + start, 1.0));
}

float Wave(float seconds, float start = 0)
{
    return std::sin(Round(seconds, start) * 2 * std::numbers::pi_v<float>);
}

// The same number from 0 to 1 for the same thing, different for its neighbours.
float Share(int number, int property)
{
    const float value = std::sin(static_cast<float>(number * 127 + property * 311) * 12.9898f) * 43758.547f;
    return value - std::floor(value);
}

Box Around(Vec2 middle, Vec2 size)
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

// Each rises from the mountain, gets smaller and begins anew.
void TitlePicture::DrawLantern(Painter& painter, int number) const
{
    const float way = Round(26 + 14 * Share(number, 1), Share(number, 2));
    const float size = (150 + 110 * Share(number, 3)) * (1 - 0.6f * way);
    const Vec2 place{(Share(number, 4) - 0.5f) * 1000 + 40 * Wave(9, Share(number, 5)), Horizon + way * 760};
    const float shown = std::min({way * 8, (1 - way) * 3, 1.0f});
    painter.DrawSprite(*m_glow, Around(place, {size * 1.4f, size * 1.4f}), Colour{1, 0.8f, 0.5f, 0.35f * shown},
                       Blend::Additive);
    painter.DrawSprite(*m_lantern, Around(place, {size, size}), Colour{1, 1, 1, shown});
}

void TitlePicture::DrawSpark(Painter& painter, int number) const
{
    const float light = std::max(0.0f, Wave(3 + 4 * Share(number, 6), Share(number, 7)));
    const Vec2 place{(Share(number, 8) - 0.5f) * 1060, Horizon + 60 + Share(number, 9) * 560};
    const float size = 14 + 22 * Share(number, 10) * light;
    painter.DrawSprite(*m_spark, Around(place, {size, size}), Colour{1, 1, 1, light * light}, Blend::Additive);
}

} // namespace lantern
