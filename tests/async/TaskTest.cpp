// Tasks: when they run, what ends them, and that they release everything they hold.
#include "engine/async/Task.h"

#include <gtest/gtest.h>
#include <stdexcept>
#include <string>
#include <utility>

namespace lantern {
namespace {

// Tests write events as words to m_log and compare their order. Frames drives the scheduler by
// hand, so apart from the worker test nothing here depends on the real clock.
class TaskTest : public testing::Test
{
protected:
    void SetUp() override
    {
        // Receives exceptions that no awaiting task takes. The lambda holds this, so TearDown has
        // to remove it before the fixture is gone.
        Scheduler::Get().SetErrorSink([this](std::exception_ptr error) {
            try {
                std::rethrow_exception(error);
            } catch (const std::exception& exception) {
                Log(std::string("error ") + exception.what());
            }
        });
    }
    void TearDown() override
    {
        // Ends what a test left waiting while m_log still exists, because guards in those tasks
        // write to it.
        Scheduler::Get().EndSession();
        EXPECT_EQ(Scheduler::Get().WaitingCount(), 0u);
        Scheduler::Get().SetErrorSink(nullptr);
    }

    void Log(const std::string& word) { m_log += m_log.empty() ? word : ", " + word; }
    std::string TakeLog() { return std::exchange(m_log, {}); }

    // Runs frames of a tenth of a second; game time passes at half the speed of real time.
    void Frames(int count)
    {
        for (int i = 0; i < count; ++i) {
            m_time += 0.1;
            Scheduler::Get().Tick(m_time / 2, m_time);
        }
    }

    // Lives in a coroutine's frame, so its word marks the moment the frame is unwound, by a normal
    // end or by a cancellation.
    struct Guard
    {
        TaskTest& test;
        std::string name;
        ~Guard() { test.Log("~" + name); }
    };

    std::string m_log;
    // Static because the scheduler outlives a single test: with a plain member, time would jump
    // back to 0 in the next one.
    static inline double m_time = 0;
};

// Owns tasks, as a scene object does.
struct Owner
{
    TaskScope scope = TaskScope::Create();
    TaskScope GetTaskScope() const { return scope; }
    ~Owner() { Scheduler::Get().Cancel(scope); }

    // other is taken by value, so it lives in this coroutine's frame for as long as the await
    // lasts.
    Task<> Await(Task<int> other, std::function<void(int)> done) { done(co_await other); }
};

TEST_F(TaskTest, RunsToItsFirstWaitInsideTheCall)
{
    // The captures of a coroutine lambda stay in the lambda object, not in the frame, so the named
    // variable must outlive its task.
    auto waits = [this]() -> Task<> {
        Log("start");
        co_await NextFrame();
        Log("frame");
        co_await DelayReal(0.3);
        Log("real");
        co_await Delay(0.1);
        Log("scaled");
    };
    Task<> task = waits();
    EXPECT_EQ(TakeLog(), "start");
    Frames(1);
    EXPECT_EQ(TakeLog(), "frame");
    // Three frames make 0.3 s and the fourth absorbs rounding of the summed tenths. The following
    // 0.1 s of game time needs two more frames, so "scaled" cannot appear yet.
    Frames(4);
    EXPECT_EQ(TakeLog(), "real");
    Frames(3);
    EXPECT_EQ(TakeLog(), "scaled");
    EXPECT_TRUE(task.IsDone());
}

TEST_F(TaskTest, ErrorsReachTheAwaitingTaskOrTheSink)
{
    auto fail = []() -> Task<int> {
        co_await NextFrame();
        throw std::runtime_error("no light");
    };
    auto handle = [&]() -> Task<> {
        try {
            co_await fail();
        } catch (const std::runtime_error& error) {
            Log(error.what());
        }
    };
    Task<> handled = handle();
    // Nobody awaits this task, so its exception goes to the sink and gets the "error " prefix.
    fail().Forget();
    Frames(2);
    EXPECT_EQ(TakeLog(), "no light, error no light");
}

TEST_F(TaskTest, WorkerResultsArriveOnTheGamesThread)
{
    const auto game = std::this_thread::get_id();
    auto load = [&]() -> Task<> {
        const auto worker = co_await Background([] { return std::this_thread::get_id(); });
        EXPECT_NE(worker, game);
        EXPECT_EQ(std::this_thread::get_id(), game);
        Log("loaded");
    };
    Task<> task = load();
    // How many frames the worker needs is unknown, so frames run until the task is done.
    while (!task.IsDone()) {
        std::this_thread::yield();
        Frames(1);
    }
    EXPECT_EQ(TakeLog(), "loaded");
}

TEST_F(TaskTest, AnOwnerEndsItsTasksButNotThoseItAwaits)
{
    auto save = [this]() -> Task<int> {
        Guard guard{*this, "save"};
        co_await DelayReal(0.3);
        Log("saved");
        co_return 1;
    };
    {
        Owner screen;
        // The awaiting task belongs to screen, the saving one does not. Leaving the block after
        // 0.1 s cancels the first, so "shown" is missing, while save() still finishes at 0.3 s.
        screen.Await(save(), [this](int) { Log("shown"); }).Forget();
        Frames(1);
    }
    EXPECT_EQ(TakeLog(), "");
    Frames(4);
    EXPECT_EQ(TakeLog(), "saved, ~save");
}

TEST_F(TaskTest, TheEndOfTheSessionUnwindsFlowsFromInsideOut)
{
    auto inner = [this]() -> Task<int> {
        Guard guard{*this, "inner"};
        for (;;)
            co_await NextFrame();
    };
    auto outer = [&]() -> Task<> {
        Guard guard{*this, "outer"};
        co_await inner();
        Log("never");
    };
    outer().Forget();
    Frames(2);
    Scheduler::Get().EndSession();
    EXPECT_EQ(TakeLog(), "~inner, ~outer");
}

TEST_F(TaskTest, CancelWithReplacesTheScope)
{
    auto wait = [this]() -> Task<> {
        Guard guard{*this, "wait"};
        co_await DelayReal(1);
        Log("never");
    };
    const TaskScope scope = TaskScope::Create();
    wait().CancelWith(scope).Forget();
    // CancelWith has replaced the session's scope, so the guard survives this call.
    Scheduler::Get().EndSession();
    EXPECT_EQ(TakeLog(), "");
    Scheduler::Get().Cancel(scope);
    EXPECT_EQ(TakeLog(), "~wait");
    // wait() runs up to its delay inside the call and creates a guard, which the cancelled scope
    // unwinds without a frame.
    wait().CancelWith(scope).Forget(); // it is cancelled already
    EXPECT_EQ(TakeLog(), "~wait");
}

TEST_F(TaskTest, ARoutineKeepsItsCapturesAndStops)
{
    Owner host;
    auto count = std::make_shared<int>(0);
    // The lambda is a temporary, so the routine has to keep it alive: the coroutine reads this and
    // count from it.
    Routine routine = StartRoutine(host.GetTaskScope(), [this, count]() -> Task<> {
        Guard guard{*this, "routine"};
        for (;; ++*count)
            co_await NextFrame();
    });
    Frames(3);
    EXPECT_EQ(*count, 3);
    routine.Stop();
    EXPECT_EQ(TakeLog(), "~routine");
    // One owner left means that the stopped routine has released the lambda with its copy of
    // count.
    EXPECT_EQ(count.use_count(), 1);
}

TEST_F(TaskTest, StoppingARoutineLeavesTheNextTaskAlone)
{
    Owner host;
    auto wait = [this]() -> Task<> {
        Guard guard{*this, "routine"};
        co_await NextFrame();
    };
    auto next = [this]() -> Task<> {
        co_await NextFrame();
        Log("next");
    };
    Routine routine = StartRoutine(host.GetTaskScope(), [&] { return wait(); }); // not a coroutine itself
    next().Forget();
    // Both tasks wait for the same frame; only the one that the lambda returned may end here.
    routine.Stop();
    Frames(1);
    EXPECT_EQ(TakeLog(), "~routine, next");
}

TEST_F(TaskTest, ATimeoutGivesNothingAndLetsTheTaskRunOn)
{
    auto slow = [this]() -> Task<int> {
        co_await DelayReal(0.5);
        Log("late");
        co_return 1;
    };
    auto wait = [&]() -> Task<> { Log((co_await WithTimeout(slow(), 0.2)) ? "value" : "nothing"); };
    Task<> task = wait();
    // 0.7 s covers both ends: the timeout at 0.2 s and slow() at 0.5 s, whose result is dropped.
    Frames(7);
    EXPECT_EQ(TakeLog(), "nothing, late");
}

} // namespace
} // namespace lantern
