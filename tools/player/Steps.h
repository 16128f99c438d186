// The actions of a player that the command line names.
#pragma once

#include <span>
#include <string>

namespace lantern {

class PlayerData;

std::string DescribeSteps();
// Does them in their order. A number belongs to the word before it. Throws an ArgumentError for an unknown word.
void DoSteps(PlayerData& player, std::span<const std::string> words);

} // namespace lantern
