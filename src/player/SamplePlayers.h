// Players to look at the game with, made from today's tables: "starter" has just begun, "late" has come far and finds
// something to do in every feature.
#pragma once

#include <memory>
#include <string_view>

namespace lantern {

class PlayerData;

std::unique_ptr<PlayerData> MakeSamplePlayer(std::string_view name); // none for another name

} // namespace lantern
