// Task<T>: a function that can wait. It starts at once, runs to its first wait inside the call, and goes on later on
// the game's thread.
//
//     Task<> UIPopupPost::OnClickReceive() { co_await Cloud().SaveAsync(); Refresh(); }
//
// A task belongs to the first of its arguments (`this` included) that has a TaskScopeOf, else to the session, and ends
// with it. A button may start one and forget it; exceptions of such tasks go to Scheduler::SetErrorSink.
//
// Two habits keep tasks safe: take parameters by value when the task outlives the call, and never let a capturing
// lambda be a coroutine unless it outlives the task (StartRoutine keeps it alive).
#pragma once

#include "engine/async/Scheduler.h"

#include <coroutine>
#include <exception>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>

namespace lantern {

template <class T = void>
class Task;

// --- which scope a task belongs to ---

template <class A>
concept HasTaskScope = requires(A& owner) {
    { owner.GetTaskScope() } -> std::convertible_to<TaskScope>;
};

inline TaskScope FindTaskScope()
{
    return Scheduler::Get().TakeTaskScope();
}

template <class First, class... Rest>
TaskScope FindTaskScope(First& first, Rest&... rest)
{
    if constexpr (std::is_same_v<std::remove_cv_t<First>, TaskScope>)
        return first;
    else if constexpr (HasTaskScope<First>)
        return first.GetTaskScope();
    else
        return FindTaskScope(rest...);
}

// --- waits ---

// Base of everything a task can wait for; joins the scheduler's list of waits.
struct Awaiter : Waiter
{
    // False when the task's scope is over: then the task does not wait, and ThrowIfCancelled ends it.
    template <class Promise>
    bool Enter(std::coroutine_handle<Promise> handle)
    {
        coroutine = handle;
        scope = handle.promise().scope;
        cancelled = scope.IsCancelled();
        return !cancelled;
    }
};

struct NextFrameAwaiter : Awaiter
{
    bool await_ready() const noexcept { return false; }
    template <class Promise>
    bool await_suspend(std::coroutine_handle<Promise> handle)
    {
        if (!Enter(handle))
            return false;
        Scheduler::Get().WaitForNextFrame(*this);
        return true;
    }
    void await_resume() const { ThrowIfCancelled(); }
};

struct DelayAwaiter : Awaiter
{
    DelayAwaiter(double seconds, WaitClock clock) : seconds(seconds), clock(clock) {}
    bool await_ready() const noexcept { return false; }
    template <class Promise>
    bool await_suspend(std::coroutine_handle<Promise> handle)
    {
        if (!Enter(handle))
            return false;
        Scheduler::Get().WaitUntil(*this, seconds, clock);
        return true;
    }
    void await_resume() const { ThrowIfCancelled(); }

    double seconds;
    WaitClock clock;
};

inline NextFrameAwaiter NextFrame()
{
    return {};
}
inline DelayAwaiter Delay(double seconds)
{
    return {seconds, WaitClock::Scaled};
}
inline DelayAwaiter DelayReal(double seconds)
{
    return {seconds, WaitClock::Real};
}

// The result of a function that ran on a worker thread: `auto bytes = co_await Background([path] { return Read(path);
// });`
template <class Result>
struct BackgroundAwaiter : Awaiter
{
    struct Job : Scheduler::Job
    {
        std::optional<std::conditional_t<std::is_void_v<Result>, bool, Result>> result;
        std::exception_ptr error;
    };
    explicit BackgroundAwaiter(std::shared_ptr<Job> job) : job(std::move(job)) {}
    ~BackgroundAwaiter() { job->waiter = nullptr; }
    bool await_ready() const noexcept { return false; }
    template <class Promise>
    bool await_suspend(std::coroutine_handle<Promise> handle)
    {
        if (!Enter(handle))
            return false;
        job->waiter = this;
        Scheduler::Get().Suspend(*this);
        Scheduler::Get().RunJob(job);
        return true;
    }
    Result await_resume()
    {
        ThrowIfCancelled();
        if (job->error)
            std::rethrow_exception(job->error);
        if constexpr (!std::is_void_v<Result>)
            return std::move(*job->result);
    }

    std::shared_ptr<Job> job; // outlives a cancelled task
};

template <class Function>
auto Background(Function function)
{
    using Result = std::invoke_result_t<Function>;
    using Job = typename BackgroundAwaiter<Result>::Job;
    auto job = std::make_shared<Job>();
    job->run = [job = job.get(), function = std::move(function)]() mutable {
        try {
            if constexpr (std::is_void_v<Result>) {
                function();
                job->result = true;
            } else {
                job->result.emplace(function());
            }
        } catch (...) {
            job->error = std::current_exception();
        }
    };
    return BackgroundAwaiter<Result>(std::move(job));
}

// A value that arrives once, from a button or a service, for one task that awaits it.
template <class T>
class Pending
{
public:
    void Set(T value)
    {
        if (m_value)
            return;
        m_value.emplace(std::move(value));
        if (Waiter* waiter = std::exchange(m_waiter, nullptr))
            Scheduler::Get().Resume(*waiter);
    }

    struct ValueAwaiter : Awaiter
    {
        explicit ValueAwaiter(Pending& pending) : pending(pending) {}
        bool await_ready() const noexcept { return pending.m_value.has_value(); }
        template <class Promise>
        bool await_suspend(std::coroutine_handle<Promise> handle)
        {
            if (!Enter(handle))
                return false;
            pending.m_waiter = this;
            Scheduler::Get().Suspend(*this);
            return true;
        }
        T await_resume()
        {
            if (cancelled && pending.m_waiter == this)
                pending.m_waiter = nullptr;
            ThrowIfCancelled();
            return std::move(*pending.m_value);
        }
        Pending& pending;
    };
    ValueAwaiter operator co_await() { return ValueAwaiter(*this); }

private:
    std::optional<T> m_value;
    Waiter* m_waiter = nullptr;
};

// --- the task itself ---

struct TaskPromiseBase
{
    template <class... Arguments>
    explicit TaskPromiseBase(Arguments&... arguments) : scope(FindTaskScope(arguments...))
    {
    }

    std::suspend_never initial_suspend() noexcept { return {}; }

    struct FinalAwaiter
    {
        bool detached;
        bool await_ready() const noexcept { return detached; } // a forgotten task frees itself
        template <class Promise>
        std::coroutine_handle<> await_suspend(std::coroutine_handle<Promise> handle) const noexcept
        {
            Waiter* waiter = std::exchange(handle.promise().awaitedBy, nullptr);
            if (!waiter)
                return std::noop_coroutine();
            Scheduler::Get().Release(*waiter);
            return waiter->coroutine;
        }
        void await_resume() const noexcept {}
    };
    FinalAwaiter final_suspend() noexcept { return {detached}; }

    void unhandled_exception() noexcept
    {
        error = std::current_exception();
        if (detached)
            Scheduler::Get().ReportError(error);
    }

    TaskScope scope;
    Waiter* awaitedBy = nullptr;
    std::exception_ptr error;
    bool detached = false;
};

template <class T>
struct TaskPromise : TaskPromiseBase
{
    using TaskPromiseBase::TaskPromiseBase;
    template <class U = T>
        requires std::convertible_to<U&&, T>
    void return_value(U&& result)
    {
        value.emplace(std::forward<U>(result));
    }
    T Take()
    {
        if (error)
            std::rethrow_exception(error);
        return std::move(*value);
    }
    std::optional<T> value;
};

template <>
struct TaskPromise<void> : TaskPromiseBase
{
    using TaskPromiseBase::TaskPromiseBase;
    void return_void() noexcept {}
    void Take()
    {
        if (error)
            std::rethrow_exception(error);
    }
};

template <class T>
class Task
{
public:
    struct promise_type : TaskPromise<T>
    {
        using TaskPromise<T>::TaskPromise;
        Task get_return_object() noexcept { return Task(std::coroutine_handle<promise_type>::from_promise(*this)); }
    };

    Task() noexcept = default;
    Task(Task&& other) noexcept
        : m_handle(std::exchange(other.m_handle, {})),
          m_observed(std::exchange(other.m_observed, false))
    {
    }
    Task& operator=(Task&& other) noexcept
    {
        if (this != &other) {
            Forget();
            m_handle = std::exchange(other.m_handle, {});
            m_observed = std::exchange(other.m_observed, false);
        }
        return *this;
    }
    ~Task() { Forget(); }

    bool IsDone() const noexcept { return !m_handle || m_handle.done(); }

    // The result of a finished task; throws what ended it.
    T Result()
    {
        m_observed = true;
        return m_handle.promise().Take();
    }

    // Lets the task run on by itself.
    void Forget() noexcept
    {
        const auto handle = std::exchange(m_handle, {});
        if (!handle)
            return;
        if (!handle.done()) {
            handle.promise().detached = true;
            handle.promise().awaitedBy = nullptr;
            return;
        }
        if (handle.promise().error && !m_observed)
            Scheduler::Get().ReportError(handle.promise().error);
        handle.destroy();
    }

    // Waiting for a task ends with the waiting task's own scope too; the awaited task then runs on by itself.
    struct ResultAwaiter : Awaiter
    {
        explicit ResultAwaiter(std::coroutine_handle<promise_type> task) : task(task) { awaitsTask = true; }
        bool await_ready() const noexcept { return task.done(); }
        template <class Promise>
        bool await_suspend(std::coroutine_handle<Promise> handle)
        {
            if (!Enter(handle))
                return false;
            task.promise().awaitedBy = this;
            Scheduler::Get().Suspend(*this);
            return true;
        }
        T await_resume()
        {
            if (cancelled)
                task.promise().awaitedBy = nullptr;
            ThrowIfCancelled();
            return task.promise().Take();
        }
        std::coroutine_handle<promise_type> task;
    };
    ResultAwaiter operator co_await() noexcept
    {
        m_observed = true;
        return ResultAwaiter(m_handle);
    }

private:
    explicit Task(std::coroutine_handle<promise_type> handle) noexcept : m_handle(handle) {}

    std::coroutine_handle<promise_type> m_handle;
    bool m_observed = false;
};

// The task's result, or nothing when it takes longer; then it runs on by itself.
template <class T>
Task<std::optional<T>> WithTimeout(Task<T> task, double realSeconds)
{
    struct Race
    {
        Pending<std::optional<T>> first;
        std::exception_ptr error;
    };
    auto race = std::make_shared<Race>();
    constexpr auto run = [](Task<T> task, std::shared_ptr<Race> race) -> Task<> {
        try {
            race->first.Set(co_await task);
        } catch (...) {
            race->error = std::current_exception();
            race->first.Set(std::nullopt);
        }
    };
    constexpr auto expire = [](double seconds, std::shared_ptr<Race> race) -> Task<> {
        co_await DelayReal(seconds);
        race->first.Set(std::nullopt);
    };
    run(std::move(task), race).Forget();
    expire(realSeconds, race).Forget();
    std::optional<T> result = co_await race->first;
    if (race->error)
        std::rethrow_exception(race->error);
    co_return result;
}

// A running routine that can be stopped. Letting go of the handle lets the routine run on.
class Routine
{
public:
    Routine() = default;
    explicit Routine(TaskScope scope) : m_scope(std::move(scope)) {}
    void Stop() { Scheduler::Get().Cancel(std::exchange(m_scope, {})); }

private:
    TaskScope m_scope;
};

// Runs a coroutine lambda, captures included, until it ends, `owner` ends, or the handle stops it:
//     m_blink = StartRoutine(GetTaskScope(), [this]() -> Task<> { co_await Delay(0.5); Hide(); });
template <class Function>
Routine StartRoutine(const TaskScope& owner, Function function)
{
    constexpr auto run = [](TaskScope scope, Function function) -> Task<> {
        Scheduler::Get().SetNextTaskScope(scope);
        co_await function();
    };
    const TaskScope scope = TaskScope::CreateWithin(owner);
    run(scope, std::move(function)).Forget();
    return Routine(scope);
}

} // namespace lantern
