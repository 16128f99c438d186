// Audio output device of SDL_mixer. It is opened again after it was lost. A WAV file can take its place.
#pragma once

#include <filesystem>
#include <functional>
#include <future>
#include <memory>

namespace lantern {

class WavRecorder;

int ToMixVolume(float volume); // converts 0 to 1 into the unit of SDL_mixer

class SoundDevice
{
public:
    // `onClosing` must release all sounds; the device may be lost by then.
    SoundDevice(std::function<void()> onOpened, std::function<void()> onClosing);
    ~SoundDevice();

    bool IsOpen() const { return m_state == State::Open; } // otherwise only this class may use SDL_mixer

    // As in Mixer.
    void Open(bool silent);
    static bool CanRecord();
    void OpenFile(const std::filesystem::path& file);
    void Advance(double seconds);
    void Close();

private:
    enum class State
    {
        Closed,
        Opening,
        Open,
        Missing, // until the next attempt to open it
    };

    void StartChange(std::function<void()> change);
    void StartOpening();
    void FinishOpening(); // waits for the device, and throws std::runtime_error if there is none
    void RetryLater();

    std::function<void()> m_onOpened;
    std::function<void()> m_onClosing;
    State m_state = State::Closed;
    std::future<void> m_change; // the last opening or closing
    bool m_failed = false;      // to open, the last time
    double m_retryDelay = 0;    // seconds
    std::unique_ptr<WavRecorder> m_recorder;
};

} // namespace lantern
