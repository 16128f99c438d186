// Audio mixer: plays music and sound effects by their file names in assets/sound, such as "BGM_LOBBY" or
// "Effect/Slash". Frequent effects have several takes, "Effect/Slash.2" and so on, which play in turn.
#pragma once

#include "engine/sound/MusicPlayer.h"
#include "engine/sound/SoundDevice.h"

#include <filesystem>
#include <map>
#include <memory>
#include <SDL_mixer.h>
#include <string>
#include <vector>

namespace lantern {

class Mixer
{
public:
    static Mixer& Get();

    // The sound device may open later, and again after it was lost. Until then, music waits, and effects are skipped.
    // If `silent`, everything works but nothing is heard.
    void Open(bool silent);
    static bool CanRecord(); // depends on the installed SDL
    // Records into a WAV file instead, in sync with Advance, whatever the real time between two frames.
    void OpenFile(const std::filesystem::path& file);
    void Advance(double seconds); // once a frame
    void Close();

    // PlayMusic and PlayEffect return false if the sound can't be played. Music loops until other music or StopMusic
    // ends it. A track begins anew, except for the first one since StopMusic: that resumes where it was interrupted.
    bool PlayMusic(const std::string& name);
    void StopMusic();
    bool PlayEffect(const std::string& name, bool isLeading = false); // leading effects duck the music
    void StopEffects();

    void SetMusicVolume(float volume); // 0 to 1
    void SetEffectVolume(float volume);

private:
    struct Free
    {
        void operator()(Mix_Chunk* sound) const { Mix_FreeChunk(sound); }
    };

    struct Effect
    {
        std::vector<std::unique_ptr<Mix_Chunk, Free>> takes; // empty if it can't be played
        size_t next = 0;
        double repeatTime = 0; // from which it plays at full volume again
    };

    Mixer();
    ~Mixer();
    void OnDeviceOpened();
    void OnDeviceClosing();
    Effect& FindEffect(const std::string& name);

    SoundDevice m_device;
    MusicPlayer m_music{m_device};
    float m_effectVolume = 1;
    std::map<std::string, Effect> m_effects;
    double m_time = 0;              // seconds
    double m_leadingRepeatTime = 0; // like Effect::repeatTime, for all leading effects together
};

} // namespace lantern
