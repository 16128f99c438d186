#include "engine/device/Log.h"

#include "engine/device/Clock.h"

#include <gtest/gtest.h>
#include <vector>

namespace lantern {
namespace {

TEST(LogTest, WhatPlayersWriteStaysOneShortLine)
{
    std::vector<std::string> lines;
    SetLogSink([&](const std::string& line) { lines.push_back(line); });
    LogProblem("no index of x\n\x1b[2Jthe password is wrong\xc2\x9b"
               "1m \xc3\x9f");
    LogProblem(std::string(1'000'000, 'x'));
    LogProblem(std::string(1'000'001, 'x'));
    SetLogSink(nullptr);
    ASSERT_EQ(lines.size(), 2u) << "the last two begin alike";
    EXPECT_EQ(lines[0], "no index of x  [2Jthe password is wrong\xc2 1m \xc3\x9f");
    EXPECT_LE(lines[1].size(), 1000u);
}

TEST(LogTest, LastingProblemIsLoggedOnceAMinute)
{
    std::vector<std::string> lines;
    SetLogSink([&](const std::string& line) { lines.push_back(line); });
    const UtcTime begin = Clock::Get().GetUtcNow();
    Clock::Get().SetUtcNow(std::chrono::sys_days(std::chrono::January / 4 / 2027));
    for (int second = 0; second <= 60; ++second) {
        LogProblem("no connection\n", "player " + std::to_string(second));
        Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + std::chrono::seconds(1));
    }
    Clock::Get().SetUtcNow(begin);
    SetLogSink(nullptr);
    EXPECT_EQ(lines, (std::vector<std::string>{"no connection (player 0)",
                                               "no connection (player 60) (59 more since 2027-01-04 00:00 UTC)"}));
}

} // namespace
} // namespace lantern
