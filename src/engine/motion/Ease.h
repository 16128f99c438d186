// Easing functions: how a movement spreads over its time.
#pragma once

namespace lantern {

enum class Ease
{
    Linear,
    InSine,
    OutSine,
    OutQuad, // unless another one is named
    OutCubic,
    InCirc,
    OutBounce,
    InOutElastic,
    Flash // there and back again: ends where it began
};

// The part of the way, usually 0 to 1, after `time` (0 to 1).
float EaseAt(Ease ease, float time);

} // namespace lantern
