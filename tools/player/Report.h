// A player on one page of text.
#pragma once

namespace lantern {

class PlayerData;

void PrintPlayer(const PlayerData& player);

} // namespace lantern
