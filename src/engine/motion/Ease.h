// Easing functions: the progress of a tween over its time.
#pragma once

namespace lantern {

enum class Ease
{
    Linear,
    InSine,
    OutSine,
    OutQuad, // the default of tweens
    OutCubic,
    InCirc,
    OutBounce,
    InOutElastic,
    Flash // returns to the start value
};

// Progress, usually 0 to 1, after `time` (0 to 1).
float EaseAt(Ease ease, float time);

} // namespace lantern
