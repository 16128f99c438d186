// Task<T>: a coroutine of the game's thread. It starts at once, runs to its first wait inside the call, and is resumed
// by the Scheduler.
//
//     Task<> UIPopupPost::OnClickReceive() { co_await Cloud().SaveAsync(); Refresh(); }
//
// Cancellation: the task of a member function is cancelled with its object, if that has a GetTaskScope; any other with
// the session (Scheduler::Session). CancelWith replaces this scope:
//
//     PlaySlowMotionAsync().CancelWith(GetTaskScope()).Forget();
//
// `Forget()` detaches a task that isn't awaited; its exceptions go to Scheduler::SetErrorSink.
//
// Pass parameters by value if the task outlives the call. A capturing lambda that is a coroutine must outlive its task:
// StartRoutine keeps it alive.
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

// --- waits ---

// The base of all awaiters.
struct Awaiter : Waiter
{
    // False if the task's scope is cancelled: then the task doesn't wait, and ThrowIfCancelled ends it.
    template <class Promise>
    bool Enter(std::coroutine_handle<Promise> handle)
    {
        coroutine = handle;
        scope = &handle.promise().scope;
        cancelled = scope->IsCancelled();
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

// A promise: its value is set once, by a button or a service, for one task that awaits it.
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
    TaskPromiseBase() = default;

    // From the arguments of the coroutine: a member function's object is the first.
    template <class Object, class... Others>
    explicit TaskPromiseBase(const Object& object, const Others&...)
    {
        if constexpr (requires { object.GetTaskScope(); })
            scope = object.GetTaskScope();
    }

    std::suspend_never initial_suspend() noexcept { return {}; }

    struct FinalAwaiter
    {
        bool detached;
        bool await_ready() const noexcept { return detached; } // a detached task frees itself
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

    TaskScope scope = Scheduler::Get().Session();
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

    // Cancels the task with this scope only; at once, if that is cancelled already.
    Task CancelWith(const TaskScope& scope) &&
    {
        if (!IsDone()) {
            TaskScope& own = m_handle.promise().scope;
            own = TaskScope::CreateWithin(scope);
            if (own.IsCancelled())
                Scheduler::Get().Cancel(own);
        }
        return std::move(*this);
    }

    // Fire and forget: detaches the task, which runs on by itself.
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

    // If the waiting task is cancelled, the awaited one runs on by itself.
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

// The task's result; none after the timeout, and then the task runs on by itself.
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

// A handle that can cancel a running routine. Without the handle the routine runs on.
class Routine
{
public:
    Routine() = default;
    explicit Routine(TaskScope scope) : m_scope(std::move(scope)) {}
    void Stop() { Scheduler::Get().Cancel(std::exchange(m_scope, {})); }

private:
    TaskScope m_scope;
};

// Runs a coroutine lambda and keeps its captures alive, until it ends, `owner` ends, or the handle stops it:
//     m_blink = StartRoutine(GetTaskScope(), [this]() -> Task<> { co_await Delay(0.5); Hide(); });
template <class Function>
Routine StartRoutine(const TaskScope& owner, Function function)
{
    // Both tasks need the scope, because a cancelled task doesn't cancel the one that it awaits.
    constexpr auto run = [](Function function, TaskScope scope) -> Task<> { co_await function().CancelWith(scope); };
    const TaskScope scope = TaskScope::CreateWithin(owner);
    run(std::move(function), scope).CancelWith(scope).Forget();
    return Routine(scope);
}

} // namespace lantern
