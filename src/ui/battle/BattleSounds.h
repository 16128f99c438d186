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

private:
    std::map<std::string, std::string, std::less<>> m_sounds; // by effect
    std::map<std::string, double, std::less<>> m_lastTimes;   // of each sound
    double m_lastTime = 0;                                    // of any
};

} // namespace lantern
