#include "net/WorldWorkers.h"

#include "../documents/StoreFixture.h"

#include <future>

namespace lantern {
namespace {

TEST(WorldWorkersTest, ExpensiveJobsDelayOnlyTheirOwnNetwork)
{
    const TestFolder folder;
    std::promise<void> allQueued, done;
    std::string order; // written by the only worker
    WorldWorkers workers(folder.path / "world.db", {}, 1);
    workers.Add("greedy", [&](DatabaseWorld&) {
        allQueued.get_future().wait();
        return 1.0; // CPU seconds
    });
    workers.Add("greedy", [&](DatabaseWorld&) {
        order += "greedy";
        done.set_value();
        return 0.0;
    });
    workers.Add("honest", [&](DatabaseWorld&) {
        order += "honest ";
        return 0.0;
    });
    allQueued.set_value();
    done.get_future().wait();
    EXPECT_EQ(order, "honest greedy");
}

} // namespace
} // namespace lantern
