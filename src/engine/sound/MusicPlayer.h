// Music player: plays one track at a time, which loops until it is stopped or replaced. It fades out before the next
// begins.
#pragma once

#include <filesystem>
#include <memory>
#include <SDL_mixer.h>

namespace lantern {

class SoundDevice;

class MusicPlayer
{
public:
    explicit MusicPlayer(const SoundDevice& device) : m_device(device) {}

    bool Play(const std::filesystem::path& file); // false if it can't be played
    void Stop();
    void SetVolume(float volume); // 0 to 1
    void Duck(double seconds);    // plays more quietly for so long
    void Advance(double seconds); // once a frame

    void OnDeviceOpened();
    void OnDeviceClosing(); // the track begins anew with the next device

private:
    struct Free
    {
        void operator()(Mix_Music* music) const { Mix_FreeMusic(music); }
    };

    struct Track
    {
        std::filesystem::path file;
        std::unique_ptr<Mix_Music, Free> music;
    };

    struct Position
    {
        std::filesystem::path file;
        double seconds = 0;
    };

    void StartNext();
    void UpdateDucking(double seconds);

    const SoundDevice& m_device;
    Track m_current;        // without a file name if it fades out
    Track m_next;           // waits until the current one has faded out, or for a device
    Position m_interrupted; // where the first track since Stop resumes
    float m_volume = 1;
    double m_duckingSeconds = 0; // that remain
    double m_duckingGain = 1;    // factor of the volume
};

} // namespace lantern
