#include "engine/documents/StoreWorker.h"

#include "engine/async/Scheduler.h"
#include "engine/device/Log.h"

#include <algorithm>
#include <system_error>

namespace lantern {

namespace {

constexpr std::chrono::milliseconds PollInterval{40}; // other games show changes within 100 ms

} // namespace

StoreWorker::StoreWorker(OpenWorldBackend open) : m_open(std::move(open))
{
    Scheduler::Get(); // exists before the thread does, and longer
    m_thread = std::jthread([this](std::stop_token stop) { RunJobs(stop); });
}

StoreWorker::~StoreWorker()
{
    m_thread.request_stop();
    m_thread.join();
}

void StoreWorker::Run(std::function<void(WorldBackend&)> work, std::function<void(std::exception_ptr)> onDone)
{
    AddJob([this, work = std::move(work), onDone = std::move(onDone)] {
        std::exception_ptr error;
        try {
            RunOnBackend(work);
        } catch (...) {
            error = std::current_exception();
        }
        Scheduler::Get().Post([onDone, error] { onDone(error); });
    });
}

// Converts the system's file errors to a StoreError.
void StoreWorker::RunOnBackend(const std::function<void(WorldBackend&)>& work)
{
    try {
        work(OpenBackend());
    } catch (const std::system_error& error) {
        ThrowFileError(error.code().value(), error.what());
    }
}

void StoreWorker::Subscribe(std::shared_ptr<DocumentSubscription> subscription)
{
    AddJob([this, subscription = std::move(subscription)] {
        m_subscriptions.push_back(subscription);
        SendUpdate(subscription);
    });
}

void StoreWorker::AddJob(std::function<void()> job)
{
    Scheduler::Get().BeginWork(); // time that is stepped by hand stops until the job and its notifications are done
    {
        std::lock_guard lock(m_mutex);
        m_jobs.push_back(std::move(job));
    }
    m_wake.notify_one();
}

void StoreWorker::RunJobs(std::stop_token stop)
{
    m_status.ending = stop;
    for (;;) {
        std::function<void()> job;
        {
            std::unique_lock lock(m_mutex);
            m_wake.wait_for(lock, stop, PollInterval, [&] { return !m_jobs.empty(); });
            if (!m_jobs.empty()) {
                job = std::move(m_jobs.front());
                m_jobs.pop_front();
            } else if (stop.stop_requested()) {
                return;
            }
        }
        if (job)
            job();
        PollChanges();
        if (job)
            Scheduler::Get().EndWork();
    }
}

// Every operation tries to open the world until that works, and otherwise fails with the reason.
WorldBackend& StoreWorker::OpenBackend()
{
    if (!m_backend)
        m_backend = m_open(m_status);
    return *m_backend;
}

void StoreWorker::PollChanges()
{
    if (!m_backend)
        return;
    try {
        m_backend->Maintain();
        if (!m_backend->HasChanged())
            return;
    } catch (const std::exception& error) {
        LogProblem(std::string("World maintenance failed: ") + error.what());
    }
    for (auto& subscription : m_subscriptions)
        if (*subscription->active)
            SendUpdate(subscription);
        else // destroyed on the game's thread
            Scheduler::Get().Post([last = std::exchange(subscription, nullptr)] {});
    std::erase(m_subscriptions, nullptr);
}

void StoreWorker::SendUpdate(const std::shared_ptr<DocumentSubscription>& subscription)
{
    try {
        std::optional<DocumentSnapshot> update =
            OpenBackend().ReadUpdate(subscription->session, subscription->document, subscription->seen);
        if (!update)
            return;
        const auto snapshot = std::make_shared<DocumentSnapshot>(std::move(*update));
        Scheduler::Get().Post([subscription, snapshot] {
            try {
                if (*subscription->active)
                    subscription->callback(*snapshot);
            } catch (...) {
                Scheduler::Get().ReportError(std::current_exception());
            }
        });
    } catch (const std::exception&) {
        // Reading is denied, or the backend failed, which other operations report.
    }
}

} // namespace lantern
