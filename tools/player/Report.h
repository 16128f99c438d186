// Prints a summary of a player.
#pragma once

namespace lantern {

class PlayerData;

void PrintPlayer(const PlayerData& player);

} // namespace lantern
