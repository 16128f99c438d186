#include "engine/web/ConnectionLimits.h"

#include <gtest/gtest.h>
#include <set>
#include <vector>

namespace lantern {
namespace {

TEST(ConnectionLimitsTest, MemoryLimitCountsByNetwork)
{
    ConnectionLimits limits({.maxMessageBytes = 1000});
    std::multiset<std::string> closed;
    std::vector<std::unique_ptr<ConnectionLimits::ConnectionSlot>> slots;
    const auto hold = [&](const std::string& network, size_t bytes) {
        slots.push_back(std::make_unique<ConnectionLimits::ConnectionSlot>(limits, network,
                                                                           [&, network] { closed.insert(network); }));
        slots.back()->SetReceived(bytes);
    };
    hold("honest", 300);
    for (int i = 0; i < 7; ++i)
        hold("greedy", 100);
    EXPECT_TRUE(closed.empty());
    hold("greedy", 100);
    EXPECT_EQ(closed, (std::multiset<std::string>{"greedy", "greedy", "greedy", "greedy"}));
}

} // namespace
} // namespace lantern
