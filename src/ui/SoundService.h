// Plays music and sound effects: one piece of music at a time, the same effect at most ten times a second, and nothing
// in sleep mode.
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

    void PlaySound(SoundId sound); // music that is playing already isn't restarted
    void PlayEffectSoundByName(std::string_view name);
    void StopBgm();
    void StopAllSounds(); // not the music
    void Tick();

private:
    SoundService();
    void PlayEffect(std::string name);

    struct SoundEntry
    {
        std::string name;
        double time; // until it may repeat
    };
    SoundId m_eBgm = SoundId::NONE;
    std::vector<SoundEntry> m_recent;
    std::set<std::string> m_duckingSounds; // lower the music while they play
};

} // namespace lantern
