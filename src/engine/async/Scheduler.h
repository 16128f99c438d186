// The scheduler of coroutines: resumes waiting tasks on the game's thread, once a frame, and runs their jobs on a
// thread pool.
//
// A suspended coroutine is never destroyed. Cancellation resumes it with the exception TaskCancelled, which unwinds it.
#pragma once

#include "engine/async/TaskScope.h"

#include <array>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <coroutine>
#include <deque>
#include <exception>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

namespace lantern {

// Thrown where a coroutine waits when its scope is cancelled. Not a std::exception, so that ordinary handlers don't
// catch it.
struct TaskCancelled
{
};

enum class WaitClock
{
    Scaled,
    Real
};

// One suspended coroutine; lives inside the awaiter, that is inside the coroutine's frame.
struct Waiter
{
    std::coroutine_handle<> coroutine;
    const TaskScope* scope = nullptr; // the coroutine's, which may change meanwhile
    bool cancelled = false;
    bool awaitsTask = false; // rather than a time, a job or a value

    void ThrowIfCancelled() const
    {
        if (cancelled)
            throw TaskCancelled{};
    }

private:
    friend class Scheduler;
    Waiter* m_previous = nullptr;
    Waiter* m_next = nullptr;
};

class Scheduler
{
public:
    // A job for a worker thread. Its waiter is touched on the game's thread only.
    struct Job
    {
        std::function<void()> run;
        Waiter* waiter = nullptr;
    };

    static Scheduler& Get();

    Scheduler();
    ~Scheduler();

    // Resumes all tasks that are due. Those that begin to wait meanwhile are resumed at the next tick.
    void Tick(double scaledTime, double realTime);

    // Cancels all tasks in the scope and below it, from the innermost call outwards. Later waits in it are cancelled at
    // once.
    void Cancel(const TaskScope& scope);

    // The session lasts from sign-in to the next restart at the title. Tasks without an owner belong to it.
    const TaskScope& Session() const { return m_session; }
    void EndSession();

    // Receives exceptions of tasks that aren't awaited.
    void SetErrorSink(std::function<void(std::exception_ptr)> sink) { m_errorSink = std::move(sink); }
    void ReportError(std::exception_ptr error);

    // Runs a function on the game's thread at the next tick. Any thread may call it.
    void Post(std::function<void()> function);

    // Counts work on other threads whose result is awaited. Jobs do this by themselves. Time that is stepped by hand
    // stands still until all work is done.
    void BeginWork();
    void EndWork();
    void WaitForWork();
    bool WaitForWork(std::chrono::duration<double> timeout); // false when some isn't done by then
    // A server doesn't answer, and may never do so: time has to go on. Holds until some work ends.
    void ReportStalledWork() { m_isWorkStalled = true; }
    bool IsWorkStalled() const { return m_isWorkStalled; }

    // For awaiters.
    void Suspend(Waiter& waiter);
    void Resume(Waiter& waiter);
    void Release(Waiter& waiter); // unlinks it without resuming it
    void WaitForNextFrame(Waiter& waiter);
    void WaitUntil(Waiter& waiter, double seconds, WaitClock clock); // seconds from now
    void RunJob(std::shared_ptr<Job> job);

    size_t WaitingCount() const;

private:
    struct Timer
    {
        double due;
        uint64_t order;
        Waiter* waiter;
        bool operator<(const Timer& other) const { return due != other.due ? due > other.due : order > other.order; }
    };

    void RemoveFromQueues(Waiter& waiter);
    void RunJobs(std::stop_token stop);

    Waiter* FindWaiter(const TaskScope& scope, bool awaitsTask);

    TaskScope m_session = TaskScope::Create();
    std::function<void(std::exception_ptr)> m_errorSink;

    Waiter m_waiting; // head of the ring of all suspended waiters
    std::vector<Waiter*> m_nextFrame;
    std::vector<Waiter*> m_due;
    std::array<std::vector<Timer>, 2> m_timers;
    std::array<double, 2> m_now{};
    uint64_t m_order = 0;

    std::mutex m_mutex; // guards the following members
    std::condition_variable_any m_wake;
    std::deque<std::shared_ptr<Job>> m_jobs;
    std::vector<std::shared_ptr<Job>> m_finished;
    std::vector<std::function<void()>> m_posted;
    int m_workCount = 0;
    std::atomic<bool> m_isWorkStalled = false;
    std::condition_variable m_workDone;
    std::vector<std::jthread> m_workers; // last: joined before the queues are destroyed
};

} // namespace lantern
