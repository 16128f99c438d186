// The lobby's switch that lets one stage boss follow the other, and how many defeats it takes.
#pragma once

namespace lantern {

class PlayerData;
class UserStateFlags;

class AutoBoss
{
public:
    explicit AutoBoss(PlayerData& player) : m_player(player) {}

    void Toggle();      // off: and no defeats are forgiven any more
    void ToggleRetry(); // five defeats are forgiven, or none; switches the fights on
    void Stop();        // the player gave up

    void CountDefeat(); // once for each fight; when none is forgiven any more, that was the last one
    void CountVictory();

private:
    UserStateFlags& GetFlags() const;

    PlayerData& m_player;
};

} // namespace lantern
