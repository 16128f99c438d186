// Audio mixer: plays music and sound effects by their file names in assets/sound, such as "BGM_LOBBY" or
// "Effect/Slash". Frequent effects have several takes, "Effect/Slash.2" and so on, which play in turn.
#pragma once

#include <filesystem>
#include <functional>
#include <future>
#include <map>
#include <memory>
#include <SDL_mixer.h>
#include <string>
#include <vector>

namespace lantern {

class WavRecorder;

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
    // ends it. Only music that is played again after other music, without StopMusic in between, goes on where it was.
    bool PlayMusic(const std::string& name);
    void StopMusic();
    bool PlayEffect(const std::string& name, bool isLeading = false); // leading effects duck the music
    void StopEffects();

    void SetMusicVolume(float volume); // 0 to 1
    void SetEffectVolume(float volume);

private:
    struct Free
    {
        void operator()(Mix_Chunk* sound) const;
        void operator()(Mix_Music* music) const;
    };

    using Music = std::unique_ptr<Mix_Music, Free>;

    struct Effect
    {
        std::vector<std::unique_ptr<Mix_Chunk, Free>> takes; // empty if it can't be played
        size_t next = 0;
        double repeatTime = 0; // from which it plays at full volume again
    };

    Mixer();
    ~Mixer();
    void StartDeviceChange(std::function<void()> change);
    void StartOpening();
    void FinishOpening(); // waits for the device, and throws std::runtime_error if there is none
    void UpdateDevice(double seconds);
    void ReleaseSounds();
    void UpdateMusic();
    Effect& FindEffect(const std::string& name);
    void UpdateDucking(double seconds);

    bool m_wanted = false;            // from Open to Close
    bool m_open = false;              // otherwise only the thread of m_deviceChange may use SDL_mixer
    std::future<void> m_deviceChange; // the last one
    bool m_failed = false;            // to open the device, the last time
    double m_retryDelay = 0;          // seconds
    float m_musicVolume = 1;
    float m_effectVolume = 1;
    std::string m_musicName; // empty if none should play
    Music m_music;
    std::string m_playingName;        // of m_music; empty if it fades out
    Music m_nextMusic;                // plays when the last one has faded out
    std::string m_interruptedName;    // of the music that other music has interrupted; empty if none has
    double m_interruptedPosition = 0; // seconds
    std::map<std::string, Effect> m_effects;
    double m_time = 0;              // seconds
    double m_leadingRepeatTime = 0; // like Effect::repeatTime, for all leading effects together
    double m_duckingSeconds = 0;    // for which the leading effect still plays
    double m_duckingGain = 1;       // factor of the music's volume
    std::unique_ptr<WavRecorder> m_recorder;
};

} // namespace lantern
