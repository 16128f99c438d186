// A random number generator: the same seed gives the same draws. The game draws from Random::Get(); what must not
// change these draws (a battle that is replayed, sparks on a screen) has a generator of its own.
#pragma once

#include <cstdint>
#include <random>
#include <span>

namespace lantern {

class Random
{
public:
    static Random& Get(); // the game's draws; differs from run to run until it is seeded

    explicit Random(std::uint64_t seed) : m_engine(seed) {}
    void Seed(std::uint64_t seed) { m_engine.seed(seed); }

    // An integer from `first` up to but without `end`; `first` when nothing lies between.
    int NextInt(int first, int end);
    // An integer from `lowest` to `highest`, both included.
    std::int64_t NextBetween(std::int64_t lowest, std::int64_t highest);
    // A fraction from `low` to `high`, both included.
    float NextFloat(float low, float high);
    // A fraction from 0 up to but without 100, for draws by rates: those that add up to 100 always give something.
    float NextPercent();

private:
    std::mt19937_64 m_engine;
};

// The first place at which `roll` is below the sum of the rates so far; -1 when there is none.
//     int grade = PickByRate(row.GetRates(), Random::Get().NextPercent());
int PickByRate(std::span<const float> rates, float roll);

} // namespace lantern
