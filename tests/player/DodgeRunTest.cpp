// The dodge run: standing still gets hit, and the clovers of a day are limited.
#include "features/dungeons/DodgeRun.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace lantern {
namespace {

// Plays dodge runs in fixed steps of a sixtieth of a second and checks when a run ends, how the
// runner is kept in the field and when clovers stop coming.
constexpr float Frame = 1 / 60.0f;

TEST(DodgeRun, StandingStillGetsHit)
{
    for (std::uint64_t seed = 1; seed <= 20; ++seed) {
        Random random(seed);
        DodgeRun run(0, random);
        // The bound of ten seconds lets a seed without a hit fail below instead of looping on.
        while (!run.IsOver() && run.GetSeconds() < 10)
            run.Step(Frame);
        EXPECT_TRUE(run.IsOver()) << seed;
        EXPECT_GT(run.GetSeconds(), 3) << "hit too early to react, seed " << seed;
        const float end = run.GetSeconds();
        run.Step(Frame);
        EXPECT_EQ(run.GetSeconds(), end);
    }
}

TEST(DodgeRun, RunnerStaysInField)
{
    DodgeRun run;
    // Each axis is clamped on its own, and the next move starts from the clamped point: -470 + 10
    // = -460 and 750 - 10 = 740.
    run.MoveRunner({-5000, 5000});
    EXPECT_EQ(run.GetRunner(), (Vec2{-470, 750}));
    run.MoveRunner({10, -10});
    EXPECT_EQ(run.GetRunner(), (Vec2{-460, 740}));
}

TEST(DodgeRun, CloversStopAtDailyLimit)
{
    Random random(3);
    DodgeRun run(20, random);
    const auto findClover = [&] { return std::ranges::find(run.GetClovers(), true, &DodgeRun::Clover::bActive); };
    while (run.GetCloverCount() < 20 && !run.IsOver()) {
        // Jumps right onto the active clover, so that the next step can collect it.
        if (const auto clover = findClover(); clover != run.GetClovers().end())
            run.MoveRunner(clover->position - run.GetRunner());
        run.Step(Frame);
    }
    EXPECT_EQ(run.GetCloverCount(), 20);
    while (!run.IsOver()) {
        run.Step(Frame);
        ASSERT_EQ(findClover(), run.GetClovers().end());
    }
    EXPECT_EQ(run.GetCloverCount(), 20);
}

} // namespace
} // namespace lantern
