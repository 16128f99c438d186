// Compound growth, boss levels and date ranges, shared by several features.
#pragma once

#include <cmath>

namespace lantern {

// Compound growth, in a loop: std::pow would round differently, and players compare numbers to the last digit.
inline double Grow(double value, double rate, long long steps)
{
    for (; steps > 0; --steps)
        value += value * rate;
    return value;
}

// Enemy level for a stage (from 0) of the guild boss or the boss raid; a multiple of 100.
inline long long GetBossStage(int index)
{
    const double stage = index == 0 ? 8000 : std::pow(index, 1.2) * 900 + 8000;
    return static_cast<long long>(std::round(std::round(stage) / 100)) * 100;
}

// From first to last day (yyyymmdd), both included. An end below 1: unlimited.
struct DateWindow
{
    int start = 0;
    int end = 0;

    bool Contains(int day) const { return start <= day && (end < 1 || day <= end); }
};

} // namespace lantern
