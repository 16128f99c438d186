#include "engine/async/Scheduler.h"

#include <algorithm>
#include <utility>

namespace lantern {

namespace {
constexpr int WorkerCount = 3;
}

Scheduler& Scheduler::Get()
{
    static Scheduler scheduler;
    return scheduler;
}

Scheduler::Scheduler()
{
    m_waiting.m_previous = m_waiting.m_next = &m_waiting;
    for (int i = 0; i < WorkerCount; ++i)
        m_workers.emplace_back([this](std::stop_token stop) { RunJobs(stop); });
}

Scheduler::~Scheduler()
{
    for (std::jthread& worker : m_workers)
        worker.request_stop();
    m_wake.notify_all();
}

void Scheduler::Tick(double scaledTime, double realTime)
{
    m_now = {scaledTime, realTime};
    std::vector<std::function<void()>> posted;
    std::vector<std::shared_ptr<Job>> finished;
    {
        std::lock_guard lock(m_mutex);
        posted.swap(m_posted);
        finished.swap(m_finished);
    }
    for (const auto& function : posted)
        function();

    // Tasks that are resumed here may add to the queues.
    m_due.insert(m_due.end(), m_nextFrame.begin(), m_nextFrame.end());
    m_nextFrame.clear();
    for (size_t clock = 0; clock < m_timers.size(); ++clock) {
        auto& timers = m_timers[clock];
        while (!timers.empty() && timers.front().due <= m_now[clock]) {
            std::pop_heap(timers.begin(), timers.end());
            m_due.push_back(timers.back().waiter);
            timers.pop_back();
        }
    }
    for (const auto& job : finished)
        if (Waiter* waiter = std::exchange(job->waiter, nullptr))
            m_due.push_back(waiter);

    for (size_t i = 0; i < m_due.size(); ++i)
        if (Waiter* waiter = std::exchange(m_due[i], nullptr))
            Resume(*waiter);
    m_due.clear();
}

void Scheduler::Cancel(const TaskScope& scope)
{
    if (!scope || std::exchange(scope.m_state->cancelled, true))
        return;
    // A task that awaits another one of this scope is resumed by that one, so it comes second. A resumed task may start
    // or end others: the search starts again after each.
    for (;;) {
        Waiter* waiter = FindWaiter(scope, false);
        if (!waiter)
            waiter = FindWaiter(scope, true);
        if (!waiter)
            return;
        RemoveFromQueues(*waiter);
        waiter->cancelled = true;
        Resume(*waiter);
    }
}

Waiter* Scheduler::FindWaiter(const TaskScope& scope, bool awaitsTask)
{
    for (Waiter* waiter = m_waiting.m_previous; waiter != &m_waiting; waiter = waiter->m_previous)
        if (waiter->awaitsTask == awaitsTask && waiter->scope->IsWithin(scope))
            return waiter;
    return nullptr;
}

void Scheduler::EndSession()
{
    Cancel(std::exchange(m_session, TaskScope::Create()));
}

void Scheduler::ReportError(std::exception_ptr error)
{
    try {
        std::rethrow_exception(error);
    } catch (const TaskCancelled&) {
    } catch (...) {
        if (m_errorSink)
            m_errorSink(error);
    }
}

void Scheduler::Post(std::function<void()> function)
{
    std::lock_guard lock(m_mutex);
    m_posted.push_back(std::move(function));
}

void Scheduler::Suspend(Waiter& waiter)
{
    waiter.m_previous = m_waiting.m_previous;
    waiter.m_next = &m_waiting;
    waiter.m_previous->m_next = waiter.m_next->m_previous = &waiter;
}

void Scheduler::Resume(Waiter& waiter)
{
    Release(waiter);
    waiter.coroutine.resume();
}

void Scheduler::Release(Waiter& waiter)
{
    if (!waiter.m_next)
        return;
    waiter.m_previous->m_next = waiter.m_next;
    waiter.m_next->m_previous = waiter.m_previous;
    waiter.m_previous = waiter.m_next = nullptr;
}

void Scheduler::WaitForNextFrame(Waiter& waiter)
{
    Suspend(waiter);
    m_nextFrame.push_back(&waiter);
}

void Scheduler::WaitUntil(Waiter& waiter, double seconds, WaitClock clock)
{
    Suspend(waiter);
    const auto index = static_cast<size_t>(clock);
    m_timers[index].push_back({m_now[index] + seconds, m_order++, &waiter});
    std::push_heap(m_timers[index].begin(), m_timers[index].end());
}

void Scheduler::RunJob(std::shared_ptr<Job> job)
{
    {
        std::lock_guard lock(m_mutex);
        m_jobs.push_back(std::move(job));
        ++m_workCount;
    }
    m_wake.notify_one();
}

void Scheduler::BeginWork()
{
    std::lock_guard lock(m_mutex);
    ++m_workCount;
}

void Scheduler::EndWork()
{
    std::lock_guard lock(m_mutex);
    m_isWorkStalled = false;
    if (--m_workCount == 0)
        m_workDone.notify_all();
}

void Scheduler::WaitForWork()
{
    std::unique_lock lock(m_mutex);
    m_workDone.wait(lock, [this] { return m_workCount == 0; });
}

bool Scheduler::WaitForWork(std::chrono::duration<double> timeout)
{
    std::unique_lock lock(m_mutex);
    return m_workDone.wait_for(lock, timeout, [this] { return m_workCount == 0; });
}

size_t Scheduler::WaitingCount() const
{
    size_t count = 0;
    for (const Waiter* waiter = m_waiting.m_next; waiter != &m_waiting; waiter = waiter->m_next)
        ++count;
    return count;
}

void Scheduler::RemoveFromQueues(Waiter& waiter)
{
    std::erase(m_nextFrame, &waiter);
    std::replace(m_due.begin(), m_due.end(), &waiter, static_cast<Waiter*>(nullptr));
    for (auto& timers : m_timers)
        if (std::erase_if(timers, [&](const Timer& timer) { return timer.waiter == &waiter; }))
            std::make_heap(timers.begin(), timers.end());
}

void Scheduler::RunJobs(std::stop_token stop)
{
    for (;;) {
        std::shared_ptr<Job> job;
        {
            std::unique_lock lock(m_mutex);
            m_wake.wait(lock, stop, [&] { return !m_jobs.empty(); });
            if (m_jobs.empty())
                return;
            job = std::move(m_jobs.front());
            m_jobs.pop_front();
        }
        job->run();
        {
            std::lock_guard lock(m_mutex);
            m_finished.push_back(std::move(job));
        }
        EndWork();
    }
}

} // namespace lantern
