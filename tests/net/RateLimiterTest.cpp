#include "net/RateLimiter.h"

#include <gtest/gtest.h>

namespace lantern {
namespace {

TEST(RateLimiterTest, BurstEmptiesBucketThatRefills)
{
    using namespace std::chrono_literals;
    RateLimiter limits(20, 100);
    auto now = RateLimiter::Time::now();
    const auto take = [&](const char* key, int times) {
        int taken = 0;
        for (int i = 0; i < times; ++i)
            taken += limits.TryAcquire(key, now);
        return taken;
    };
    EXPECT_EQ(take("ann", 150), 100);
    EXPECT_EQ(take("bob", 5), 5) << "other clients have their own limit";
    now += 500ms;
    EXPECT_EQ(take("ann", 150), 10);
    now += 1h;
    EXPECT_EQ(take("ann", 150), 100);
    now += 1h;

    limits.Charge("ann", 110, now); // one call that was as much work as 111
    EXPECT_EQ(take("ann", 1), 0);
    now += 1s;
    EXPECT_EQ(take("ann", 150), 10);

    limits.Charge("ann", 100'000, now);
    now += 6s;
    EXPECT_EQ(take("ann", 150), 20) << "the debt is limited";

    RateLimiter none(0, 0);
    none.Charge("ann", 1000);
    EXPECT_TRUE(none.TryAcquire("ann"));
}

TEST(RateLimiterTest, BucketIsKeptUntilFull)
{
    using namespace std::chrono_literals;
    RateLimiter limits(1.0 / 3600, 10);
    auto now = RateLimiter::Time::now();
    const auto takeAll = [&] {
        int taken = 0;
        while (limits.TryAcquire("ann", now))
            ++taken;
        return taken;
    };
    EXPECT_EQ(takeAll(), 10);
    now += 90min;
    EXPECT_EQ(takeAll(), 1);
    now += 5h;
    EXPECT_EQ(takeAll(), 5);
    now += 24h;
    EXPECT_EQ(takeAll(), 10);
}

TEST(RateLimiterTest, LimitsConcurrencyByKey)
{
    ConcurrencyLimiter limiter;
    const auto take = [&](const char* session) { return limiter.TryAcquire({{session, 2}, {"network", 3}}); };
    const auto first = take("ann");
    auto second = take("ann");
    EXPECT_TRUE(first && second);
    EXPECT_FALSE(take("ann"));
    const auto third = take("bob");
    EXPECT_TRUE(third);
    EXPECT_FALSE(take("eve")) << "the limit of the network is reached";
    second.reset();
    EXPECT_TRUE(take("eve"));
}

} // namespace
} // namespace lantern
