// Seedable random number generator (RNG). The game uses Random::Get(); battles, which have to be reproducible, and
// visual effects use generators of their own.
#pragma once

#include <cstdint>
#include <random>
#include <span>

namespace lantern {

class Random
{
public:
    static Random& Get(); // randomly seeded at the start of the program

    explicit Random(std::uint64_t seed) : m_engine(seed) {}
    void Seed(std::uint64_t seed) { m_engine.seed(seed); }

    // An integer in [first, end); `first` for an empty range.
    int NextInt(int first, int end);
    // An integer in [lowest, highest].
    std::int64_t NextBetween(std::int64_t lowest, std::int64_t highest);
    // A fraction in [low, high].
    float NextFloat(float low, float high);
    // A fraction in [0, 100), for PickByRate: rates that add up to 100 always give a result.
    float NextPercent();

private:
    std::mt19937_64 m_engine;
};

// In single precision, rates such as 60.5, 27.1, 10.1, 2.1 and 0.2 add up to 100 only with this error.
constexpr float RateRoundingError = 0.001f;

// Weighted random choice: the first index whose cumulative rate exceeds `roll`, or -1.
//     int grade = PickByRate(row.GetRates(), Random::Get().NextPercent());
int PickByRate(std::span<const float> rates, float roll);

} // namespace lantern
