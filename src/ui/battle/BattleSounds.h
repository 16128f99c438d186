// Sounds of the battle's effects. Their rate is limited, for each sound and for all together.
#pragma once

#include <map>
#include <string>
#include <string_view>

namespace lantern {

class BattleSounds
{
public:
    BattleSounds();

    void PlayEffect(std::string_view effect); // the sound of this visual effect
    void Play(std::string_view sound);
    void PlayAlways(std::string_view sound); // not limited
    void BeginBattle();

private:
    struct Limit
    {
        double nextTime; // before which it doesn't play
        double pause;    // until it may repeat the next time, in seconds
    };

    std::map<std::string, std::string, std::less<>> m_sounds; // by effect
    std::map<std::string, Limit, std::less<>> m_limits;       // of each sound
    double m_lastTime = 0;                                    // of any
};

} // namespace lantern
