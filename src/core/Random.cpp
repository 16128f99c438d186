/*
 * Draws integers and fractions from a 64-bit Mersenne Twister and picks an index by percentage
 * rates. The numbers are derived from the raw output of the engine instead of the standard
 * distributions, whose algorithms differ between libraries, so a seed gives the same integers
 * everywhere.
 */
#include "core/Random.h"

#include <limits>

namespace lantern {

Random& Random::Get()
{
    static Random random(std::random_device{}());
    return random;
}

int Random::NextInt(int first, int end)
{
    return first < end ? static_cast<int>(NextBetween(first, std::int64_t(end) - 1)) : first;
}

std::int64_t Random::NextBetween(std::int64_t lowest, std::int64_t highest)
{
    if (highest <= lowest)
        return lowest;
    // Unsigned subtraction wraps instead of overflowing, so negative bounds work: -5 to 5 gives
    // 11.
    const std::uint64_t count = std::uint64_t(highest) - std::uint64_t(lowest) + 1; // 0: the full range
    if (count == 0)
        return static_cast<std::int64_t>(m_engine());

    // Rejection sampling: numbers beyond the last multiple of `count` would bias the result.
    const std::uint64_t limit = std::numeric_limits<std::uint64_t>::max() / count * count;
    std::uint64_t number = m_engine();
    // Less than half of the engine's range lies beyond the limit, even for the worst count, so few
    // repeats are to be expected.
    while (number >= limit)
        number = m_engine();
    return static_cast<std::int64_t>(std::uint64_t(lowest) + number % count);
}

float Random::NextFloat(float low, float high)
{
    constexpr std::uint64_t Steps = (1 << 24) - 1; // precision of a float between 0 and 1
    // The top 24 bits divided by 2^24 - 1 can be exactly 1, which makes `high` a possible result.
    const float fraction = static_cast<float>(m_engine() >> 40) / static_cast<float>(Steps);
    return low + (high - low) * fraction;
}

float Random::NextPercent()
{
    constexpr int Bits = 24; // precision of a float below 1
    // Divided by 2^24, the fraction stays below 1 and the result below 100, as PickByRate needs.
    return static_cast<float>(m_engine() >> (64 - Bits)) / (1 << Bits) * 100;
}

int PickByRate(std::span<const float> rates, float roll)
{
    float sum = 0;
    int last = -1; // with a chance
    for (std::size_t index = 0; index < rates.size(); ++index) {
        sum += rates[index];
        if (roll < sum)
            return static_cast<int>(index);
        if (rates[index] > 0)
            last = static_cast<int>(index);
    }
    // Closes the gap left by rounding: with rates 60 and 39.9995, a roll of 99.9999 gives index 1.
    // With rates that add up to 50, a roll of 70 gives -1.
    return roll < 100 && sum >= 100 - RateRoundingError ? last : -1;
}

} // namespace lantern
