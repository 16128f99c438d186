// Strength of the enemies by level, for difficulty curves. Attack, defense and HP grow in the same way.
#pragma once

#include <cmath>
#include <utility>

namespace lantern {

inline constexpr std::pair<double, double> EnemyGrowth[] = {{10, .15},    {100, .015},  {1000, .02},  {5000, .03},
                                                            {10000, .05}, {20000, .07}, {50000, .09}, {100000, .1}};

// As in battle, where strength grows in steps of ten levels and more.
inline double GetStrength(int stage)
{
    double strength = stage;
    for (const auto& [width, rate] : EnemyGrowth)
        strength *= 1 + std::floor((stage + 1) / width) * rate;
    return strength;
}

// Smooth approximation of these steps.
inline double GetSmoothStrength(double stage)
{
    double strength = stage;
    for (const auto& [width, rate] : EnemyGrowth)
        strength *= 1 + (stage + 1) / width * rate;
    return strength;
}

} // namespace lantern
