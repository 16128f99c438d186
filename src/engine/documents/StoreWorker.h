// The store's own thread. It does one thing after the other in the order in which they were asked for, and between them
// looks for changes that somebody waits for.
#pragma once

#include "engine/documents/WorldFile.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <exception>
#include <filesystem>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

namespace lantern {

// Somebody who wants to know about every change of a document.
struct DocumentSubscription
{
    DocumentReference document;
    std::string session;
    std::function<void(const DocumentSnapshot&)> callback; // called and destroyed on the game's thread
    std::shared_ptr<std::atomic<bool>> active;
    std::optional<DocumentDatabase::Version> seen;
};

class StoreWorker
{
public:
    StoreWorker(std::filesystem::path file, DocumentWorld world);
    ~StoreWorker(); // once everything is done that was asked for

    // Runs `work` on the store's thread, then `done` on the game's, with what went wrong.
    void Add(std::function<void(WorldFile&)> work, std::function<void(std::exception_ptr)> done);
    void Listen(std::shared_ptr<DocumentSubscription> subscription);

private:
    void AddJob(std::function<void()> job);
    void Work(std::stop_token stop);
    WorldFile& OpenFile();
    void LookForChanges();
    void Tell(const std::shared_ptr<DocumentSubscription>& subscription);

    const std::filesystem::path m_path;
    const DocumentWorld m_world;

    // Of the store's thread.
    std::unique_ptr<WorldFile> m_file;
    std::vector<std::shared_ptr<DocumentSubscription>> m_subscriptions;

    std::mutex m_mutex;
    std::condition_variable_any m_wake;
    std::deque<std::function<void()>> m_jobs; // guarded
    std::jthread m_thread;                    // last: it ends before the rest does
};

} // namespace lantern
