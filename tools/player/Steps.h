// What one can let a player do, by the words of the command line.
#pragma once

#include <span>
#include <string>

namespace lantern {

class PlayerData;

std::string DescribeSteps();
// Does them in their order. A number belongs to the word before it. Throws an ArgumentError for an unknown word.
void DoSteps(PlayerData& player, std::span<const std::string> words);

} // namespace lantern
