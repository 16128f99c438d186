// The worker threads of a world's service, each with its own connection to the database, and a thread for maintenance.
#pragma once

#include "engine/documents/DatabaseWorld.h"
#include "net/FairQueue.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace lantern {

class WorldWorkers
{
public:
    WorldWorkers(const std::filesystem::path& worldFile, const WorldDefinition& world, int count);
    ~WorldWorkers(); // finishes the jobs that have begun, and drops the others

    using Job = std::function<double(DatabaseWorld&)>; // returns the CPU seconds that it took; see MeasureCpuTime
    bool Add(const std::string& network, Job job);     // false when the queue is full for this network

    size_t CountWaiting() const;
    std::chrono::duration<double> GetDatabaseOutage() const;         // since the database last answered
    UtcTime GetLastMaintenance() const { return m_lastMaintenance; } // 1970 when another process maintains the world

private:
    void Work(std::stop_token stop, DatabaseWorld& world);
    void Maintain(std::stop_token stop, const std::filesystem::path& worldFile, const WorldDefinition& world);

    std::atomic<UtcTime> m_lastMaintenance = UtcTime();
    std::atomic<std::chrono::steady_clock::time_point> m_lastAnswer = std::chrono::steady_clock::now();

    mutable std::mutex m_mutex;
    std::condition_variable_any m_wake;
    FairQueue<Job> m_jobs; // guarded; by network, so that expensive clients don't delay others
    std::vector<std::unique_ptr<DatabaseWorld>> m_worlds; // one for each thread
    std::vector<std::jthread> m_threads;                  // last: they end first
};

} // namespace lantern
