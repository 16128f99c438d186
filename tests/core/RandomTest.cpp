/*
 * Checks the ranges and the repeatability of Random, and how PickByRate turns a roll into an
 * index. The generators have fixed seeds, so a failure can be repeated.
 */
#include "core/Random.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <limits>
#include <set>

using namespace lantern;

TEST(Random, NumbersCoverTheirRange)
{
    Random random(7);
    std::set<std::int64_t> halfOpen, closed;
    float lowest = 100, highest = 0;
    for (int draw = 0; draw < 2000; ++draw) {
        // NextInt excludes its upper limit and NextBetween includes it, here with numbers that
        // don't fit into 32 bits.
        halfOpen.insert(random.NextInt(-1, 3));
        closed.insert(random.NextBetween(3'000'000'000, 3'000'000'002));
        const float roll = random.NextFloat(0, 100);
        lowest = std::min(lowest, roll);
        highest = std::max(highest, roll);
    }
    EXPECT_EQ(halfOpen, (std::set<std::int64_t>{-1, 0, 1, 2}));
    EXPECT_EQ(closed, (std::set<std::int64_t>{3'000'000'000, 3'000'000'001, 3'000'000'002}));
    EXPECT_TRUE(lowest >= 0 && lowest < 1 && highest > 99 && highest <= 100);
}

TEST(Random, EmptyAndFullRangesWork)
{
    Random random(7);
    EXPECT_EQ(random.NextInt(5, 5), 5);
    // A reversed range is treated like an empty one and gives its lower limit.
    EXPECT_EQ(random.NextInt(5, 2), 5);
    constexpr int Largest = std::numeric_limits<int>::max();
    // The size of a closed range is last - first + 1; adding the 1 to the largest int first would
    // overflow.
    EXPECT_EQ(random.NextBetween(Largest, Largest), Largest);
    using Limits = std::numeric_limits<std::int64_t>;
    // The full range has 2^64 numbers, one more than 64 bits can count, so a computed size would
    // wrap to 0.
    EXPECT_NE(random.NextBetween(Limits::min(), Limits::max()), random.NextBetween(Limits::min(), Limits::max()));
}

TEST(Random, SameSeedGivesSameNumbers)
{
    Random first(42), second(42);
    for (int draw = 0; draw < 100; ++draw)
        EXPECT_EQ(first.NextInt(0, 1'000'000), second.NextInt(0, 1'000'000));
}

TEST(Random, PickByRateComparesCumulativeRates)
{
    // The rates add up to 10, 30, 60, 90 and 100. The first sum above the roll wins, so a roll of
    // 10 already belongs to index 1, and a roll of 100 to none.
    const float rates[] = {10, 20, 30, 30, 10};
    EXPECT_EQ(PickByRate(rates, 0), 0);
    EXPECT_EQ(PickByRate(rates, 10), 1);
    EXPECT_EQ(PickByRate(rates, 59.9f), 2);
    EXPECT_EQ(PickByRate(rates, 60), 3);
    EXPECT_EQ(PickByRate(rates, 100), -1);
    EXPECT_EQ(PickByRate({}, 0), -1);

    const float rounded[] = {60.5f, 27.1f, 10.1f, 2.1f, 0.2f, 0}; // 99.99999 in single precision
    // The roll reaches the rounded sum but is still below 100, so it must find an entry: the last
    // one with a rate, not the one with rate 0 behind it.
    EXPECT_EQ(PickByRate(rounded, 99.999994f), 4);
}
