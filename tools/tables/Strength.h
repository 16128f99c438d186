// How strong the enemies of a stage are; attack, defense and HP grow alike.
#pragma once

#include <cmath>
#include <utility>

namespace lantern {

inline constexpr std::pair<double, double> EnemyGrowth[] = {{10, .15},    {100, .015},  {1000, .02},  {5000, .03},
                                                            {10000, .05}, {20000, .07}, {50000, .09}, {100000, .1}};

// In battle they grow in jumps of ten stages and more.
inline double GetStrength(int stage)
{
    double strength = stage;
    for (const auto& [width, rate] : EnemyGrowth)
        strength *= 1 + std::floor((stage + 1) / width) * rate;
    return strength;
}

// The smooth curve through the jumps.
inline double GetSmoothStrength(double stage)
{
    double strength = stage;
    for (const auto& [width, rate] : EnemyGrowth)
        strength *= 1 + (stage + 1) / width * rate;
    return strength;
}

} // namespace lantern
