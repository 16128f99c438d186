// The threads that work on a world for its games, each with a connection to the database of its own, and one that looks
// after the world.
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
    ~WorldWorkers(); // once the jobs that have begun are done; the others are let go of

    using Job = std::function<void(DatabaseWorld&)>;
    // Where jobs wait, the network whose own took least time has its turn: hundreds that ask for much don't hold up who
    // asks for little. False when it has as many waiting as there is room left for all others.
    bool Add(const std::string& network, Job job);

    size_t CountWaiting() const;
    std::chrono::duration<double> GetDatabaseOutage() const; // since the database last answered
    UtcTime GetLastMaintenance() const { return m_tended; }  // 1970 when another process looks after the world

    // CPU seconds that `work` takes on this thread, without the hooks for new documents.
    static double MeasureCpuTime(const std::function<void()>& work);

private:
    struct Network
    {
        std::deque<Job> jobs; // that wait
        double used = 0;      // seconds of the threads, since somebody last had to wait
    };

    void Work(std::stop_token stop, DatabaseWorld& world);
    std::pair<std::string, Job> TakeNext();
    void Maintain(std::stop_token stop, const std::filesystem::path& place, const WorldDefinition& world);

    std::atomic<UtcTime> m_tended = UtcTime();
    std::atomic<std::chrono::steady_clock::time_point> m_lastSign = std::chrono::steady_clock::now();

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
