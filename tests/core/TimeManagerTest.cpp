// Synchronization of the game clock with the time service.
#include "core/TimeManager.h"

#include "engine/web/WebRequest.h"

#include <gtest/gtest.h>

namespace lantern {
namespace {

using namespace std::chrono;

// Feeds TimeManager chosen answers and checks what becomes of the shared Clock: the first answer
// may set it back, later ones only forward.
TEST(TimeManagerTest, ClockFollowsServiceAndNeverGoesBack)
{
    constexpr UtcTime noon = sys_days{2027y / January / 15} + 12h;
    Clock::Get().SetUtcNow(sys_days{2040y / January / 1}); // the device's clock is wrong
    std::optional<UtcTime> response;
    TimeManager& time = TimeManager::Instance();
    // The source reads response by reference at each call, so changing the variable changes the
    // next answer.
    time.SetSource([&]() -> Task<std::optional<UtcTime>> { co_return response; });
    const auto request = [&](std::optional<UtcTime> utc) {
        response = utc;
        time.OnFocus();
        return Clock::Get().GetUtcNow();
    };
    // There is no answer yet, so the time stays unknown after the start.
    time.Init();
    EXPECT_FALSE(time.IsTimeKnown());
    // The clock goes back from 2040 to 2027 here, which only the first known time may do.
    EXPECT_EQ(request(noon), noon);
    EXPECT_TRUE(time.IsTimeKnown());
    EXPECT_EQ(request(noon - 1s), noon);
    // A failed request leaves the clock as it was.
    EXPECT_EQ(request(std::nullopt), noon);
    EXPECT_EQ(request(noon + 1s), noon + 1s);
    Scene::Get().Clear();
}

TEST(TimeManagerTest, HttpDatesAreParsed)
{
    EXPECT_EQ(ParseWebDate("Sun, 06 Nov 1994 08:49:37 GMT"), sys_days{1994y / November / 6} + 8h + 49min + 37s);
    EXPECT_EQ(ParseWebDate("soon"), std::nullopt);
}

} // namespace
} // namespace lantern
