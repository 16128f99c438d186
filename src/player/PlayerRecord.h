// One part of the player's state with the rules that keep it right.
//
// PlayerData owns the records for the whole run, each at one address. Init sets a record to a new player's state in
// place, so screens may keep pointers to it.
#pragma once

namespace lantern {

class PlayerData;
class PlayerHost;

class PlayerRecord
{
public:
    explicit PlayerRecord(PlayerData& player) : m_player(player) {}
    PlayerRecord(const PlayerRecord&) = delete;
    PlayerRecord& operator=(const PlayerRecord&) = delete;
    virtual ~PlayerRecord() = default;

protected:
    PlayerData& Player() const { return m_player; }
    PlayerHost& Host() const;

private:
    PlayerData& m_player;
};

} // namespace lantern
