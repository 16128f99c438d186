// One side of a duel, as the screens around it show it.
#pragma once

#include "core/BattleTypes.h"

#include <string>

namespace lantern {

class ArenaUserEntry;
class PlayerData;

struct Duellist
{
    std::string name;
    double rating = 0;
    int tier = 0;
};

Duellist GetDuellist(const PlayerData& player, BattleType type, TeamSide side);

// The other player's entry; none where no other player is fought.
const ArenaUserEntry* FindOpponent(const PlayerData& player, BattleType type);

} // namespace lantern
