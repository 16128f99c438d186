// The frame, pauses and the close request, without a window.
#include "engine/app/Application.h"

#include "engine/async/Task.h"
#include "engine/device/Clock.h"
#include "engine/scene/Scene.h"

#include <gtest/gtest.h>
#include <string>
#include <utility>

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
        Application::Get().SetCloseHandler(nullptr);
        Scheduler::Get().EndSession();
        Scene::Get().Clear();
    }
    std::string TakeLog() { return std::exchange(log, {}); }
};

TEST_F(ApplicationTest, FrameHasAnOrder)
{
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
    application.RunFrame(3700);
    application.Resume();
    EXPECT_EQ(TakeLog(), "pause resume ");
    EXPECT_DOUBLE_EQ(Clock::Get().GetRealTime() - before, 3700);
}

TEST_F(ApplicationTest, GameAnswersACloseRequest)
{
    Application& application = Application::Get();
    application.SetCloseHandler([] { SaveAndQuit().Forget(); });
    application.RequestClose();
    EXPECT_FALSE(application.IsQuitting());
    application.Run(TimeStep::Fixed);
    EXPECT_EQ(TakeLog(), "saved update late quit ");
}

} // namespace
} // namespace lantern
