// Battle stats of the player's heroes: their own growth, and all bonuses that the player owns.
#pragma once

#include "battle/StatBlock.h"

#include <optional>
#include <vector>

namespace lantern {

class ArenaUserCharEntry;
class PlayerData;

// Without the base: the factor that all bonuses make together (per cent for HIT and DODGE). All 0 for an unknown hero.
StatBlock CalcPlayerStats(const PlayerData& player, int charId, bool bWithBase = true);

// A party as others will meet it, one entry for each place: a deck of the global arena, else the lobby's current one.
std::vector<ArenaUserCharEntry> MakeArenaTeam(const PlayerData& player, std::optional<int> globalArenaDeck);

} // namespace lantern
