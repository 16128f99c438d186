#include "net/WorldWorkers.h"

#include "../documents/StoreFixture.h"

#include <atomic>
#include <future>

namespace lantern {
namespace {

TEST(WorldWorkersTest, BusyNetworksLeaveQueueSpaceForOthers)
{
    const TestFolder folder;
    std::promise<void> end;
    WorldWorkers workers(folder.path / "world.db", {}, 1);
    workers.Add("slow", [over = end.get_future().share()](DatabaseWorld&) { over.wait(); });
    for (const char* greedy : {"first", "second", "third"})
        while (workers.Add(greedy, [](DatabaseWorld&) {}))
            continue;
    EXPECT_TRUE(workers.Add("honest", [](DatabaseWorld&) {}));
    end.set_value();
}

TEST(WorldWorkersTest, LightNetworkIsServedBeforeManyHeavyOnes)
{
    constexpr int Networks = 20, Jobs = 10;
    const TestFolder folder;
    std::atomic<int> done = 0;
    WorldWorkers workers(folder.path / "world.db", {}, 1);
    for (int job = 0; job < Networks * Jobs; ++job)
        workers.Add("greedy" + std::to_string(job % Networks), [&](DatabaseWorld&) {
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            ++done;
        });
    for (int job = 0; job < Jobs; ++job) {
        std::promise<void> answer;
        workers.Add("honest", [&](DatabaseWorld&) { answer.set_value(); });
        answer.get_future().wait();
    }
    EXPECT_LT(done, Networks * Jobs / 2);
}

} // namespace
} // namespace lantern
