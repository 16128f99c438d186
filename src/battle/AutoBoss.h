// Auto boss: fights the stage bosses one after the other. A defeat switches it off, unless retries are left.
#pragma once

namespace lantern {

class PlayerData;
class UserStateFlags;

class AutoBoss
{
public:
    explicit AutoBoss(PlayerData& player) : m_player(player) {}

    void Toggle();      // switching off also clears the retries
    void ToggleRetry(); // five retries, which also switches auto boss on, or none
    void Stop();        // the player gave up

    void CountDefeat(); // once for each fight; without retries left it switches auto boss off
    void CountVictory();

private:
    UserStateFlags& GetFlags() const;

    PlayerData& m_player;
};

} // namespace lantern
