// Formulas that several records share.
#pragma once

#include <cmath>

namespace lantern {

// Grows by a part of itself, `steps` times. Step by step and not as a power: players compare numbers to the last digit.
inline double Grow(double value, double rate, long long steps)
{
    for (; steps > 0; --steps)
        value += value * rate;
    return value;
}

// Level of the enemies at a stage of the guild boss and of the boss raid, counted from 0; whole hundreds.
inline long long GetBossStage(int index)
{
    const double stage = index == 0 ? 8000 : std::pow(index, 1.2) * 900 + 8000;
    return static_cast<long long>(std::round(std::round(stage) / 100)) * 100;
}

// A time from first to last day, both included, as yyyymmdd. An end below 1 never comes.
struct DateWindow
{
    int start = 0;
    int end = 0;

    bool Contains(int day) const { return start <= day && (end < 1 || day <= end); }
};

} // namespace lantern
