// What the player's heroes bring into a fight: their own growth, and everything else that the player owns on top.
#pragma once

#include "battle/StatBlock.h"

#include <optional>
#include <vector>

namespace lantern {

class ArenaUserCharEntry;
class PlayerData;

// Without the base: what all of it together makes of 1 (of 100 for HIT and DODGE). All 0 for a hero that nobody has.
StatBlock CalcPlayerStats(const PlayerData& player, int charId, bool bWithBase = true);

// A party as others will meet it, one entry for each place: a deck of the global arena, else the lobby's current one.
std::vector<ArenaUserCharEntry> MakeArenaTeam(const PlayerData& player, std::optional<int> globalArenaDeck);

} // namespace lantern
