// Fair queueing by deficit round robin: clients take turns, and each may use as much CPU time as the others, however
// expensive its jobs are. Not synchronized.
#pragma once

#include <algorithm>
#include <cstddef>
#include <deque>
#include <map>
#include <string>
#include <utility>

namespace lantern {

template <class Job>
class FairQueue
{
public:
    explicit FairQueue(size_t capacity) : m_capacity(capacity) {}

    // False when the queue is full. Half of it is kept for clients that have no job waiting. In the other half, a
    // client may have as many jobs as there is room left.
    bool Push(const std::string& name, Job job)
    {
        if (m_size >= m_capacity)
            return false;
        const auto [client, isNew] = m_clients.try_emplace(name);
        std::deque<Job>& jobs = client->second.jobs;
        if (!jobs.empty() && m_size + jobs.size() >= m_capacity / 2)
            return false;
        if (isNew)
            m_turns.push_back(client);
        jobs.push_back(std::move(job));
        ++m_size;
        return true;
    }

    // The next job and the name of its client. The queue must not be empty.
    std::pair<std::string, Job> Pop()
    {
        for (;;) {
            const auto next = m_turns.front();
            Client& client = next->second;
            if (client.credit > 0 && !client.jobs.empty()) {
                std::pair result(next->first, std::move(client.jobs.front()));
                client.jobs.pop_front();
                client.credit -= Quantum; // until Finish
                ++client.running;
                --m_size;
                return result;
            }
            m_turns.pop_front();
            if (client.credit > 0 && client.running == 0) {
                m_clients.erase(next);
            } else {
                client.credit = std::min(client.credit + Quantum, Quantum);
                m_turns.push_back(next);
            }
        }
    }

    // To be called after each job, with the CPU time that it took.
    void Finish(const std::string& name, double seconds)
    {
        Client& client = m_clients.at(name);
        client.credit += Quantum - seconds;
        --client.running;
    }

    size_t GetSize() const { return m_size; }

private:
    // CPU seconds that a client gains with each turn. A small save takes four turns. With longer turns, clients would
    // wait longer behind many heavy ones.
    static constexpr double Quantum = 0.0001;

    struct Client
    {
        std::deque<Job> jobs = {};
        int running = 0;
        double credit = Quantum; // CPU seconds
    };
    using Clients = std::map<std::string, Client>;

    const size_t m_capacity;
    size_t m_size = 0;                              // jobs that wait
    Clients m_clients;                              // with jobs, or in debt for earlier ones
    std::deque<typename Clients::iterator> m_turns; // of all of them
};

} // namespace lantern
