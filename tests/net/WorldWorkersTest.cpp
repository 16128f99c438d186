#include "net/WorldWorkers.h"

#include "../documents/StoreFixture.h"

#include <future>

namespace lantern {
namespace {

TEST(WorldWorkersTest, SomeNetworksLeavePlacesForOthers)
{
    const TestFolder folder;
    std::promise<void> end;
    WorldWorkers workers(folder.path / "world.db", {}, 1);
    workers.Add("slow", [over = end.get_future().share()](WorldFile&) { over.wait(); });
    for (const char* greedy : {"first", "second", "third"})
        while (workers.Add(greedy, [](WorldFile&) {}))
            continue;
    EXPECT_TRUE(workers.Add("honest", [](WorldFile&) {}));
    end.set_value();
}

} // namespace
} // namespace lantern
