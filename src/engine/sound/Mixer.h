// Plays music and effects. Names are those of the files in assets/sound: "BGM_LOBBY", "Effect/Slash". Effects that are
// heard often have several takes, "Effect/Slash.2" and so on, which play in turn. What is missing or broken is reported
// once and stays silent.
#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <vector>

struct Mix_Chunk;
struct _Mix_Music;

namespace lantern {

class WavRecorder;

class Mixer
{
public:
    static Mixer& Get();

    // On the sound card; without one, or when `silent`, everything goes on as usual and nothing is heard.
    void Open(bool silent);
    // Into a WAV file instead, in step with Advance: pictures and sound of a run fit together however long it took.
    void OpenFile(const std::filesystem::path& file);
    void Advance(double seconds); // once a frame
    void Close();

    // Music repeats until other music or StopMusic ends it. Both return false when there is no such sound.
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
        void operator()(_Mix_Music* music) const;
    };

    struct Effect
    {
        std::vector<std::unique_ptr<Mix_Chunk, Free>> takes; // none for what can't be played
        size_t next = 0;
    };

    Mixer();
    ~Mixer();
    bool OpenDevice();
    Effect& FindEffect(const std::string& name);
    void UpdateDucking(double seconds);

    bool m_open = false;
    float m_musicVolume = 1;
    float m_effectVolume = 1;
    std::unique_ptr<_Mix_Music, Free> m_music;
    std::map<std::string, Effect> m_effects;
    double m_duckingSeconds = 0; // that an effect still leads
    double m_duckingGain = 1;    // of its volume, while one does
    std::unique_ptr<WavRecorder> m_recorder;
};

} // namespace lantern
