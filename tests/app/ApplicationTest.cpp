// The frame, pauses, a suspended machine and the close request, without a window.
#include "engine/app/Application.h"

#include "engine/async/Task.h"
#include "engine/device/Clock.h"
#include "engine/scene/Scene.h"

#include <gtest/gtest.h>
#include <string>
#include <sys/syscall.h>
#include <unistd.h>
#include <utility>

namespace {
int suspendedSeconds = 0;
}

// Replaces the system's, to simulate a machine that was suspended.
extern "C" int clock_gettime(clockid_t clock, timespec* time) noexcept
{
    // Asks the kernel directly, since a call of clock_gettime would end up in this function again.
    const auto result = static_cast<int>(syscall(SYS_clock_gettime, clock, time));
    // On Linux CLOCK_BOOTTIME includes the time spent suspended and CLOCK_MONOTONIC doesn't, so
    // only the former may jump.
    if (clock == CLOCK_BOOTTIME)
        time->tv_sec += suspendedSeconds;
    return result;
}

namespace lantern {
namespace {

std::string log;

class Recorder : public Component
{
public:
    void OnUpdate() override { log += "update "; }
    void OnLateUpdate() override { log += "late "; }
    void OnPause(bool paused) override { log += paused ? "pause " : "resume "; }
    void OnQuit() override { log += "quit "; }
};

Task<> EachFrame()
{
    for (;;) {
        co_await NextFrame();
        log += "task ";
    }
}

Task<> SaveAndQuit()
{
    // Quit waits for the background work, so "saved" always comes before "quit" in the log.
    co_await Background([] { log += "saved "; });
    Application::Get().Quit();
}

class ApplicationTest : public testing::Test
{
protected:
    void SetUp() override
    {
        log.clear();
        Scene::Get().GetRoot().AddChild("Recorder").AddComponent<Recorder>();
    }
    void TearDown() override
    {
        // Application, scheduler and scene are shared by all tests, and tasks such as EachFrame
        // never finish by themselves, so each is reset here.
        Application::Get() = {};
        Scheduler::Get().EndSession();
        Scene::Get().Clear();
    }
    // Empties the log as well, so that the next check sees only what happened since this one.
    std::string TakeLog() { return std::exchange(log, {}); }
};

TEST_F(ApplicationTest, FrameHasAnOrder)
{
    // Runs up to its first NextFrame at once. The frame then resumes it between OnUpdate and
    // OnLateUpdate.
    EachFrame().Forget();
    Application::Get().RunFrame(0.1);
    EXPECT_EQ(TakeLog(), "update task late ");
}

TEST_F(ApplicationTest, OnlyRealTimePassesWhilePaused)
{
    Application& application = Application::Get();
    application.Resume(); // ignored without a preceding pause
    application.Pause();
    const double before = Clock::Get().GetRealTime();
    // Adds neither "update" nor "late" to the log, though real time advances by the full 3700
    // seconds.
    application.RunFrame(3700);
    application.Resume();
    EXPECT_EQ(TakeLog(), "pause resume ");
    EXPECT_DOUBLE_EQ(Clock::Get().GetRealTime() - before, 3700);
}

// A server that had a moment to answer would otherwise be reported as silent.
TEST_F(ApplicationTest, TimeoutsDontCountASuspension)
{
    const auto wait = []() -> Task<> {
        co_await DelayReal(20);
        log += "timeout ";
    };
    Application::Get().RunFrame(0); // timers count from the last frame
    TakeLog();
    wait().Forget();
    const UtcTime before = Clock::Get().GetUtcNow();
    Application::Get().Suspend(std::chrono::minutes(5));
    EXPECT_GE(Clock::Get().GetUtcNow() - before, std::chrono::minutes(5));
    // The delay counts the time of frames: 19 seconds here and 1 in the next frame make 20. The
    // five minutes of suspension move the UTC clock but bring the timeout no closer.
    Application::Get().RunFrame(19);
    EXPECT_EQ(TakeLog(), "pause resume update late ");
    Application::Get().RunFrame(1);
    EXPECT_EQ(TakeLog(), "update timeout late ");
}

TEST_F(ApplicationTest, ASuspendedMachineIsLikeTheBackground)
{
    const UtcTime before = Clock::Get().GetUtcNow();
    // The first frame runs normally and its task makes the boot clock jump by 300 seconds. The
    // second frame notices this and logs "pause resume" before its update; its task then quits,
    // and the frame is still completed with "late".
    const auto suspend = []() -> Task<> {
        co_await NextFrame();
        suspendedSeconds = 300;
        co_await NextFrame();
        Application::Get().Quit();
    };
    suspend().Forget();
    Application::Get().Run(TimeStep::Variable);
    EXPECT_EQ(TakeLog(), "update late pause resume update late quit ");
    EXPECT_GE(Clock::Get().GetUtcNow() - before, std::chrono::seconds(300));
}

TEST_F(ApplicationTest, GameAnswersACloseRequest)
{
    Application& application = Application::Get();
    application.SetCloseHandler([] { SaveAndQuit().Forget(); });
    application.RequestClose();
    // With a handler set, the request alone doesn't quit; the handler's task does so after saving.
    EXPECT_FALSE(application.IsQuitting());
    application.Run(TimeStep::Fixed);
    EXPECT_EQ(TakeLog(), "saved update late quit ");
}

} // namespace
} // namespace lantern
