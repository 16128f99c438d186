#include "engine/motion/Ease.h"

#include <cmath>
#include <numbers>

namespace lantern {

namespace {

constexpr float Pi = std::numbers::pi_v<float>;

// Like a ball that falls to 1 and bounces three times.
float Bounce(float time)
{
    constexpr float gravity = 7.5625f;
    constexpr struct
    {
        float until, middle, height;
    } hops[] = {{1 / 2.75f, 0, 0}, {2 / 2.75f, 1.5f / 2.75f, 0.75f}, {2.5f / 2.75f, 2.25f / 2.75f, 0.9375f}};
    for (const auto& hop : hops)
        if (time < hop.until)
            return gravity * (time - hop.middle) * (time - hop.middle) + hop.height;
    return gravity * (time - 2.625f / 2.75f) * (time - 2.625f / 2.75f) + 0.984375f;
}

float Elastic(float time)
{
    constexpr float period = 0.45f;
    const float from = 2 * time - 1; // swings up before the middle, and out after it
    const float swing = std::sin((from - period / 4) * 2 * Pi / period);
    return from < 0 ? -0.5f * std::exp2(10 * from) * swing : 0.5f * std::exp2(-10 * from) * swing + 1;
}

} // namespace

float EaseAt(Ease ease, float time)
{
    if (time <= 0)
        return 0;
    if (time >= 1)
        return ease == Ease::Flash ? 0.0f : 1.0f;
    const float left = 1 - time;
    switch (ease) {
    case Ease::Linear:
        return time;
    case Ease::InSine:
        return 1 - std::cos(time * Pi / 2);
    case Ease::OutSine:
        return std::sin(time * Pi / 2);
    case Ease::OutQuad:
        return 1 - left * left;
    case Ease::OutCubic:
        return 1 - left * left * left;
    case Ease::InCirc:
        return 1 - std::sqrt(1 - time * time);
    case Ease::OutBounce:
        return Bounce(time);
    case Ease::InOutElastic:
        return Elastic(time);
    case Ease::Flash:
        return 4 * time * left;
    }
    return time;
}

} // namespace lantern
