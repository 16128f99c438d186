// Music and effects as the game asks for them. One piece of music at a time; the same effect at most ten times a
// second; silence while the sleep screen shows.
#pragma once

#include "core/ScreenTypes.h"

#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace lantern {

class SoundService
{
public:
    static SoundService& Instance();

    void PlaySound(SoundId sound); // music goes on when it is the one that plays
    void PlayEffectSoundByName(std::string_view name);
    void StopBgm();
    void StopAllSounds(); // effects
    void Tick();

private:
    SoundService();
    void PlayEffect(std::string name);

    struct SoundEntry
    {
        std::string name;
        double time; // until it may be played again
    };
    SoundId m_eBgm = SoundId::NONE;
    std::vector<SoundEntry> m_recent;
    std::set<std::string> m_duckingSounds; // lower the music while they play
};

} // namespace lantern
