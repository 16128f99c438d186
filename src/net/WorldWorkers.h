// The worker threads of a world's service, each with its own connection to the database, and a thread for maintenance.
#pragma once

#include "engine/documents/DatabaseWorld.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <thread>
#include <unordered_map>
#include <utility>
#include <vector>

namespace lantern {

class WorldWorkers
{
public:
    WorldWorkers(const std::filesystem::path& place, const WorldDefinition& world, int count);
    ~WorldWorkers(); // finishes the jobs that have begun, and drops the others

    using Job = std::function<void(DatabaseWorld&)>;
    // Fair queueing: the next job is one of the network that has used least time, so that expensive clients don't delay
    // cheap ones. False when the network has as many jobs waiting as there is room left in the queue.
    bool Add(const std::string& network, Job job);

    size_t CountWaiting() const;
    std::chrono::duration<double> GetDatabaseOutage() const;         // since the database last answered
    UtcTime GetLastMaintenance() const { return m_lastMaintenance; } // 1970 when another process maintains the world

    // CPU seconds that `work` takes on this thread, without the hooks for new documents.
    static double MeasureCpuTime(const std::function<void()>& work);

private:
    struct Network
    {
        std::deque<Job> jobs; // that wait
        double used = 0;      // seconds of the threads, since the queue was last empty
    };

    void Work(std::stop_token stop, DatabaseWorld& world);
    std::pair<std::string, Job> TakeNext();
    void Maintain(std::stop_token stop, const std::filesystem::path& place, const WorldDefinition& world);

    std::atomic<UtcTime> m_lastMaintenance = UtcTime();
    std::atomic<std::chrono::steady_clock::time_point> m_lastAnswer = std::chrono::steady_clock::now();

    mutable std::mutex m_mutex;
    std::condition_variable_any m_wake;
    std::unordered_map<std::string, Network> m_networks;  // guarded, as is what follows
    std::set<std::pair<double, std::string>> m_turns;     // of networks with jobs, by what they had used
    double m_turn = 0;                                    // the last one
    size_t m_waiting = 0;                                 // jobs
    std::vector<std::unique_ptr<DatabaseWorld>> m_worlds; // one for each thread
    std::vector<std::jthread> m_threads;                  // last: they end first
};

} // namespace lantern
