// The worker thread of the document store. It runs operations in the order in which they were started, and between them
// starts maintenance and polls for changes of subscribed documents.
#pragma once

#include "engine/documents/WorldBackend.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <exception>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

namespace lantern {

struct DocumentSubscription
{
    DocumentReference document;
    std::string session;
    std::function<void(const DocumentSnapshot&)> callback; // called and destroyed on the game's thread
    std::shared_ptr<std::atomic<bool>> active;
    std::optional<DocumentVersion> seen;
};

class StoreWorker
{
public:
    explicit StoreWorker(OpenWorldBackend open);
    ~StoreWorker(); // finishes all operations first

    // Runs `work` on the store's thread, then `onDone` on the game's, with the exception if there was one.
    void Run(std::function<void(WorldBackend&)> work, std::function<void(std::exception_ptr)> onDone);
    void Subscribe(std::shared_ptr<DocumentSubscription> subscription);
    const BackendStatus& GetStatus() const { return m_status; }

private:
    void AddJob(std::function<void()> job);
    void RunJobs(std::stop_token stop);
    void RunOnBackend(const std::function<void(WorldBackend&)>& work);
    WorldBackend& OpenBackend();
    void PollChanges();
    void SendUpdate(const std::shared_ptr<DocumentSubscription>& subscription);

    const OpenWorldBackend m_open;
    BackendStatus m_status;

    // Used on the store's thread.
    std::unique_ptr<WorldBackend> m_backend;
    std::vector<std::shared_ptr<DocumentSubscription>> m_subscriptions;

    std::mutex m_mutex;
    std::condition_variable_any m_wake;
    std::deque<std::function<void()>> m_jobs; // guarded
    std::jthread m_thread;                    // last: it ends before the rest does
};

} // namespace lantern
