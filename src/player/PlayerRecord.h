// Base class of the player's records. Each holds one part of the player's state with its rules.
//
// PlayerData owns the records for the whole run and resets them in place, so screens may keep pointers to them.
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
