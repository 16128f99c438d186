// Matchmaking for one arena: the player's next opponents, found by rating and partly in advance.
#pragma once

#include "core/BattleTypes.h"
#include "engine/async/Task.h"
#include "features/arena/ArenaUserEntry.h"
#include "player/PlayerRecord.h"

#include <vector>

namespace lantern {

class ArenaOpponentList : public PlayerRecord
{
public:
    ArenaOpponentList(PlayerData& player, BattleType arena) : PlayerRecord(player), m_eArena(arena) {}

    void Init();

    const ArenaUserEntry& GetFirst() const { return m_entries.front(); } // after EnsureOpponent there is always one
    void EnsureOpponent();
    void RemoveFirstAndRefill(); // after a match
    void Search();               // starts to look for more opponents, and returns at once

    const std::vector<ArenaUserEntry>& GetEntries() const { return m_entries; }

private:
    double GetOwnRating() const;
    Task<> SearchAsync();
    ArenaUserEntry CreateBot(); // a weak copy of the player's own party

    const BattleType m_eArena;
    std::vector<ArenaUserEntry> m_entries;
    bool m_bSearching = false;
};

} // namespace lantern
