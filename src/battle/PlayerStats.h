// What the player's heroes bring into a fight: their own growth, and everything else that the player owns on top.
#pragma once

#include "battle/StatBlock.h"

namespace lantern {

class PlayerData;

// Without the base: what all of it together makes of 1 (of 100 for HIT and DODGE). All 0 for a hero that nobody has.
StatBlock CalcPlayerStats(const PlayerData& player, int charId, bool bWithBase = true);

} // namespace lantern
