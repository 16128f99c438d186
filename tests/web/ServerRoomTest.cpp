#include "engine/web/ServerRoom.h"

#include <gtest/gtest.h>
#include <set>
#include <vector>

namespace lantern {
namespace {

TEST(ServerRoomTest, ManyLightConnectionsAreAsHeavyAsOne)
{
    ServerRoom room({.heldBytes = 1000});
    std::multiset<std::string> ended;
    std::vector<std::unique_ptr<ServerRoom::Place>> places;
    const auto hold = [&](const std::string& network, size_t bytes) {
        places.push_back(std::make_unique<ServerRoom::Place>(room, network, [&, network] { ended.insert(network); }));
        places.back()->SetRead(bytes);
    };
    hold("honest", 300);
    for (int i = 0; i < 7; ++i)
        hold("greedy", 100);
    EXPECT_TRUE(ended.empty());
    hold("greedy", 100);
    EXPECT_EQ(ended, (std::multiset<std::string>{"greedy", "greedy", "greedy", "greedy"}));
}

} // namespace
} // namespace lantern
