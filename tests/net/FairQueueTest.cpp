#include "net/FairQueue.h"

#include <gtest/gtest.h>
#include <map>

namespace lantern {
namespace {

constexpr size_t Capacity = 1000;
constexpr double LongJob = 0.05; // seconds
constexpr double ShortJob = 0.0005;

using Queue = FairQueue<double>; // its jobs are the seconds that they take

std::string RunNext(Queue& queue)
{
    const auto [client, seconds] = queue.Pop();
    queue.Finish(client, seconds);
    return client;
}

TEST(FairQueueTest, ClientsGetEqualTime)
{
    const std::map<std::string, double> jobs{{"heavy", LongJob}, {"light", ShortJob}};
    std::map<std::string, double> times;
    Queue queue(Capacity);
    for (const auto& [client, seconds] : jobs)
        queue.Push(client, seconds);
    for (int i = 0; i < 10'000; ++i) {
        const std::string client = RunNext(queue);
        times[client] += jobs.at(client);
        queue.Push(client, jobs.at(client));
    }
    EXPECT_NEAR(times["heavy"], times["light"], 2 * LongJob);
}

// While its job runs, a client has nothing in the queue. Its debt remains.
TEST(FairQueueTest, HeavyClientsWithSingleJobsDontDelayOthers)
{
    constexpr int HeavyClients = 100;
    Queue queue(Capacity);
    for (int i = 0; i < HeavyClients; ++i)
        queue.Push("heavy" + std::to_string(i), LongJob);
    for (int i = 0; i < HeavyClients; ++i)
        queue.Push(RunNext(queue), LongJob);
    queue.Push("light", ShortJob);
    EXPECT_EQ(RunNext(queue), "light");
}

TEST(FairQueueTest, NewClientsDontStarveKnownOnes)
{
    Queue queue(Capacity);
    queue.Push("known", LongJob);
    RunNext(queue);
    queue.Push("known", LongJob);
    int served = 0;
    for (std::string client; client != "known"; ++served) {
        queue.Push("new" + std::to_string(served), ShortJob);
        client = RunNext(queue);
        ASSERT_LT(served, 1000);
    }
}

TEST(FairQueueTest, FullQueueAcceptsClientsWithoutWaitingJobs)
{
    Queue queue(Capacity);
    for (const char* greedy : {"first", "second", "third"})
        while (queue.Push(greedy, LongJob))
            continue;
    EXPECT_LE(queue.GetSize(), Capacity / 2);
    for (size_t i = queue.GetSize(); i < Capacity; ++i)
        ASSERT_TRUE(queue.Push("honest" + std::to_string(i), ShortJob));
    EXPECT_FALSE(queue.Push("one more", ShortJob));
}

} // namespace
} // namespace lantern
