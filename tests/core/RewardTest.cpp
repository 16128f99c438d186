/*
 * Checks that RewardEntry rolls amounts within its limits, also beyond 32 bits, and that
 * CopyPositive drops entries that give nothing.
 */
#include "core/Reward.h"

#include "core/GoodsTypes.h"
#include "core/Random.h"

#include <gtest/gtest.h>
#include <limits>

using namespace lantern;

TEST(Reward, RolledAmountsStayInRange)
{
    constexpr std::int64_t Largest = std::numeric_limits<std::int32_t>::max();
    EXPECT_EQ(RewardEntry(GoodsType::GOLD, Largest).RollCount(), Largest);
    constexpr std::int64_t Billions = 3'000'000'000;
    // Cut to 32 bits, 3,000,000,000 would become -1,294,967,296 and fail the lower check.
    const RewardEntry large(GoodsType::GOLD, 0, Billions, Billions + 9);
    for (int draw = 0; draw < 100; ++draw) {
        EXPECT_GE(large.RollCount(), Billions);
        EXPECT_LE(large.RollCount(), Billions + 10);
    }
}

TEST(Reward, EmptyRewardsAreRemoved)
{
    // The amounts come from the shared generator, so it is seeded to make the rolls repeatable.
    Random::Get().Seed(3);
    const RewardList rewards = {
        {GoodsType::GOLD, 0, 0, 0}, {GoodsType::PET, 60001, 2, 2}, {GoodsType::DICE, 0, -5, -1}};
    EXPECT_EQ(rewards.CopyPositive(), (RewardList{{GoodsType::PET, 60001, 2, 2}}));
}
