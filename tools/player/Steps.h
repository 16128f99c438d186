// The steps of the command line: actions of a player such as "summon 30".
#pragma once

#include <span>
#include <string>

namespace lantern {

class PlayerData;

std::string DescribeSteps();
// Runs the steps in order. A number is the argument of the step before it. Throws an ArgumentError for an unknown step.
void RunSteps(PlayerData& player, std::span<const std::string> words);

} // namespace lantern
