#include "engine/sound/SoundDevice.h"

#include "engine/device/Device.h"
#include "engine/device/Log.h"
#include "engine/sound/WavRecorder.h"

#include <algorithm>
#include <chrono>
#include <fmt/format.h>
#include <SDL.h>
#include <SDL_mixer.h>
#include <stdexcept>
#include <thread>
#include <utility>

namespace lantern {

namespace {

constexpr int BufferFrames = 512;         // 12 ms
constexpr SDL_AudioDeviceID DeviceId = 2; // SDL gives it to the first device that is opened by SDL_OpenAudioDevice
constexpr double RetryInterval = 2;
constexpr std::chrono::seconds CloseTimeout{1};

void CloseDevice()
{
    Mix_CloseAudio();
    if (SDL_WasInit(SDL_INIT_AUDIO))
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void OpenDevice(bool isRetry)
{
    const bool wasLost = Mix_QuerySpec(nullptr, nullptr, nullptr) > 0;
    if (wasLost && SDL_GetNumAudioDevices(false) == 0) // SDL crashes if it connects to a PulseAudio without devices
        throw std::runtime_error("none left");
    CloseDevice();
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0)
        throw std::runtime_error(SDL_GetError());
    if (isRetry && SDL_GetNumAudioDevices(false) == 0) // ALSA would print errors at each attempt
        throw std::runtime_error("none found");
    if (Mix_OpenAudio(WavRecorder::Rate, AUDIO_S16LSB, 2, BufferFrames) != 0)
        throw std::runtime_error(SDL_GetError());
}

void SetDriver(const char* name)
{
    SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, name, SDL_HINT_OVERRIDE); // over the environment's SDL_AUDIODRIVER
}

} // namespace

int ToMixVolume(float volume)
{
    return static_cast<int>(std::clamp(volume, 0.0f, 1.0f) * MIX_MAX_VOLUME + 0.5f);
}

SoundDevice::SoundDevice(std::function<void()> onOpened, std::function<void()> onClosing)
    : m_onOpened(std::move(onOpened)),
      m_onClosing(std::move(onClosing))
{
}

SoundDevice::~SoundDevice() = default;

void SoundDevice::Open(bool silent)
{
    Close();
    if (silent)
        SetDriver("dummy");
    else
        SDL_ResetHint(SDL_HINT_AUDIODRIVER);
    StartOpening();
    if (silent)
        FinishOpening();
}

bool SoundDevice::CanRecord()
{
    return !UsesSdl3(); // that locks the mixer while it waits for the recorder
}

void SoundDevice::OpenFile(const std::filesystem::path& file)
{
    if (!CanRecord())
        throw std::runtime_error("The sound can't be recorded with an SDL 2 that runs on SDL 3.");
    Close();
    m_recorder = std::make_unique<WavRecorder>(file);
    SetDriver("disk");
    SDL_setenv("SDL_DISKAUDIOFILE", m_recorder->GetPipePath().c_str(), 1);
    SDL_setenv("SDL_DISKAUDIODELAY", "0", 1);
    SDL_LogSetPriority(SDL_LOG_CATEGORY_AUDIO, SDL_NUM_LOG_PRIORITIES); // SDL logs a warning for this driver
    StartOpening();
    try {
        FinishOpening();
    } catch (const std::runtime_error& error) {
        Close();
        throw std::runtime_error(fmt::format("The sound can't be recorded ({}).", error.what()));
    }
}

void SoundDevice::Advance(double seconds)
{
    switch (m_state) {
    case State::Closed:
        break;
    case State::Opening:
        if (m_change.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
            break;
        try {
            FinishOpening();
        } catch (const std::runtime_error& error) {
            RetryLater();
            if (!std::exchange(m_failed, true))
                LogProblem(
                    fmt::format("No sound device ({}). The game will use the first that appears.", error.what()));
        }
        break;
    case State::Open:
        if (SDL_GetAudioDeviceStatus(DeviceId) == SDL_AUDIO_STOPPED) { // it was lost
            m_onClosing();
            RetryLater();
        }
        break;
    case State::Missing:
        m_retryDelay -= seconds;
        if (m_retryDelay <= 0)
            StartOpening();
        break;
    }
    if (m_recorder)
        m_recorder->CaptureAudio(seconds);
}

void SoundDevice::Close()
{
    m_recorder.reset(); // first, because the device's thread may be blocked by it
    if (m_state == State::Closed)
        return;
    if (m_state == State::Open)
        m_onClosing();
    m_state = State::Closed;
    m_failed = false;
    StartChange(CloseDevice);
    m_change.wait_for(CloseTimeout);
}

// Opening and closing a device block for as long as the sound server doesn't answer, so they run on a thread of their
// own, one after the other. The thread is detached: the game must be able to end before the server answers.
void SoundDevice::StartChange(std::function<void()> change)
{
    std::packaged_task<void()> task([change = std::move(change), last = std::move(m_change)] {
        if (last.valid())
            last.wait();
        change();
    });
    m_change = task.get_future();
    std::thread([task = std::move(task)]() mutable {
        task();
        SDL_TLSCleanup(); // SDL does this only for its own threads
    }).detach();
}

void SoundDevice::StartOpening()
{
    m_state = State::Opening;
    StartChange([isRetry = m_failed] { OpenDevice(isRetry); });
}

void SoundDevice::FinishOpening()
{
    m_change.get();
    m_failed = false;
    m_state = State::Open;
    SetDriver(SDL_GetCurrentAudioDriver()); // another one could take the sound card from a server that restarts
    m_onOpened();
}

void SoundDevice::RetryLater()
{
    m_state = State::Missing;
    m_retryDelay = RetryInterval;
}

} // namespace lantern
