// Calculates the battle stats of the player's heroes, with all bonuses.
#pragma once

#include "core/StatBlock.h"

#include <optional>
#include <vector>

namespace lantern {

class ArenaUserCharEntry;
class PlayerData;

// With `bWithBase` false: the total factor of all bonuses (in per cent for HIT and DODGE). All 0 for an unknown hero.
StatBlock CalcPlayerStats(const PlayerData& player, int charId, bool bWithBase = true);

// The party as an opponent for other players, one entry for each slot: a deck of the global arena, else the current
// deck.
std::vector<ArenaUserCharEntry> MakeArenaTeam(const PlayerData& player, std::optional<int> globalArenaDeck);

} // namespace lantern
