#include "engine/documents/StoreWorker.h"

#include "engine/async/Scheduler.h"
#include "engine/device/Log.h"

#include <algorithm>

namespace lantern {

namespace {

constexpr std::chrono::milliseconds LookEvery{40}; // changes show in other games within 100 ms

} // namespace

StoreWorker::StoreWorker(std::filesystem::path file, DocumentWorld world)
    : m_path(std::move(file)),
      m_world(std::move(world))
{
    Scheduler::Get(); // exists before the thread does, and longer
    m_thread = std::jthread([this](std::stop_token stop) { Work(stop); });
}

StoreWorker::~StoreWorker()
{
    m_thread.request_stop();
    m_thread.join();
}

void StoreWorker::Add(std::function<void(WorldFile&)> work, std::function<void(std::exception_ptr)> done)
{
    AddJob([this, work = std::move(work), done = std::move(done)] {
        std::exception_ptr error;
        try {
            work(OpenFile());
        } catch (...) {
            error = std::current_exception();
        }
        Scheduler::Get().Post([done, error] { done(error); });
    });
}

void StoreWorker::Listen(std::shared_ptr<DocumentSubscription> subscription)
{
    AddJob([this, subscription = std::move(subscription)] {
        m_subscriptions.push_back(subscription);
        Tell(subscription);
    });
}

void StoreWorker::AddJob(std::function<void()> job)
{
    Scheduler::Get().BeginWork(); // where time is stepped by hand, it waits for the answer and for what it changes
    {
        std::lock_guard lock(m_mutex);
        m_jobs.push_back(std::move(job));
    }
    m_wake.notify_one();
}

void StoreWorker::Work(std::stop_token stop)
{
    for (;;) {
        std::function<void()> job;
        {
            std::unique_lock lock(m_mutex);
            m_wake.wait_for(lock, stop, LookEvery, [&] { return !m_jobs.empty(); });
            if (!m_jobs.empty()) {
                job = std::move(m_jobs.front());
                m_jobs.pop_front();
            } else if (stop.stop_requested()) {
                return;
            }
        }
        if (job)
            job();
        LookForChanges();
        if (job)
            Scheduler::Get().EndWork();
    }
}

// Opening is tried anew until it works: whoever asks is told why it didn't.
WorldFile& StoreWorker::OpenFile()
{
    if (!m_file)
        m_file = std::make_unique<WorldFile>(m_path, m_world);
    return *m_file;
}

void StoreWorker::LookForChanges()
{
    if (!m_file)
        return;
    try {
        m_file->Tend();
        if (!m_file->HasChanged())
            return;
    } catch (const std::exception& error) {
        LogProblem(std::string("looking after the world: ") + error.what());
    }
    for (auto& subscription : m_subscriptions)
        if (*subscription->active)
            Tell(subscription);
        else // ends where it began, on the game's thread
            Scheduler::Get().Post([last = std::exchange(subscription, nullptr)] {});
    std::erase(m_subscriptions, nullptr);
}

void StoreWorker::Tell(const std::shared_ptr<DocumentSubscription>& subscription)
{
    const auto read = [&](DocumentReader& documents) {
        const DocumentDatabase::Version version = m_file->GetVersion(subscription->document);
        if (subscription->seen == version)
            return;
        const auto snapshot = std::make_shared<DocumentSnapshot>(documents.Get(subscription->document));
        subscription->seen = version;
        Scheduler::Get().Post([subscription, snapshot] {
            try {
                if (*subscription->active)
                    subscription->callback(*snapshot);
            } catch (...) {
                Scheduler::Get().ReportError(std::current_exception());
            }
        });
    };
    try {
        OpenFile().Read(subscription->session, read);
    } catch (const std::exception&) {
        // It may not be read, or the file fails, which every operation of the game finds out too.
    }
}

} // namespace lantern
