// Players to look at the game with, made from today's tables: "starter" has just begun, "late" has come far and finds
// something to do in every feature, "grown" shows the largest figures that there will be for years.
#pragma once

#include <memory>
#include <string_view>

namespace lantern {

class PlayerData;

std::unique_ptr<PlayerData> MakeSamplePlayer(std::string_view name); // none for another name

} // namespace lantern
