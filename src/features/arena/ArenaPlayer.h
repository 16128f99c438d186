// Name, rating and tier of either side in a duel, as the screens show them.
#pragma once

#include "core/BattleTypes.h"

#include <string>

namespace lantern {

class ArenaUserEntry;
class PlayerData;

struct ArenaPlayer
{
    std::string name;
    double rating = 0;
    int tier = 0;
};

ArenaPlayer GetArenaPlayer(const PlayerData& player, BattleType type, TeamSide side);

// The entry of the player who is fought; none in battles against monsters.
const ArenaUserEntry* FindOpponent(const PlayerData& player, BattleType type);

} // namespace lantern
