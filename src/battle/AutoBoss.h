// Auto boss: starts the fight against each stage boss automatically. A defeat uses a retry, or else switches it off.
#pragma once

namespace lantern {

class PlayerData;
class UserStateFlags;

class AutoBoss
{
public:
    explicit AutoBoss(PlayerData& player) : m_player(player) {}

    void Toggle();      // switching off also clears the retries
    void ToggleRetry(); // sets five retries and switches auto boss on, or clears the retries
    void Stop();        // after giving up

    void CountDefeat();  // repeated calls for one fight count once
    void CountVictory(); // restores the retries

private:
    UserStateFlags& GetFlags() const;

    PlayerData& m_player;
};

} // namespace lantern
