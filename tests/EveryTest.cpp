// Every test begins on the same day and with the same luck, whatever was tested before it. Shuffled ones follow from
// their seed, which finds what holds on some days only:
//
//     build/test/test_screens --gtest_shuffle --gtest_random_seed=7
#include "core/Random.h"
#include "engine/device/Clock.h"

#include <gtest/gtest.h>

namespace lantern {
namespace {

class SameBeginning : public testing::EmptyTestEventListener
{
    void OnTestStart(const testing::TestInfo&) override
    {
        using namespace std::chrono;
        const int seed = GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 0;
        Clock::Get().SetUtcNow(sys_days{2026y / December / 25} + 10h + 15min + hours(seed * 37 % (4 * 365 * 24)));
        Random::Get().Seed(seed + 1);
    }
};

[[maybe_unused]] const bool g_added =
    (testing::UnitTest::GetInstance()->listeners().Append(new SameBeginning), true); // which deletes it

} // namespace
} // namespace lantern
