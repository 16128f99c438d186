#include "engine/device/Log.h"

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

} // namespace
} // namespace lantern
