#include "engine/sound/Mixer.h"

#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/sound/WavRecorder.h"

#include <algorithm>
#include <chrono>
#include <fmt/format.h>
#include <SDL.h>
#include <stdexcept>
#include <thread>
#include <utility>

namespace lantern {

namespace {

constexpr int Channels = 24;          // effects at the same time
constexpr int MaxSameEffect = 3;      // of the same effect: more are only louder
constexpr double RepeatSeconds = 0.4; // or an effect's length: one that repeats sooner is quieter
constexpr double MinRepeatGain = 0.25;
constexpr int FadeMilliseconds = 500;
constexpr int StartMilliseconds = 20; // shorter than the first note, but without a click
constexpr int BufferFrames = 512;     // 12 ms

constexpr double DuckedGain = 0.5; // 6 dB less
constexpr double DuckingAttack = 0.08;
constexpr double DuckingRelease = 0.8;
constexpr double LeadingShare = 0.6; // of an effect's length, after which it fades

constexpr SDL_AudioDeviceID DeviceId = 2; // SDL gives it to the first device that is opened by SDL_OpenAudioDevice
constexpr double RetryInterval = 2;
constexpr std::chrono::seconds CloseTimeout{1};

int ToMixVolume(float volume)
{
    return static_cast<int>(std::clamp(volume, 0.0f, 1.0f) * MIX_MAX_VOLUME + 0.5f);
}

std::filesystem::path FindFile(const std::string& name)
{
    return Paths::Get().assets / "sound" / (name + ".ogg");
}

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

void Mixer::Free::operator()(Mix_Chunk* sound) const
{
    Mix_FreeChunk(sound);
}

void Mixer::Free::operator()(Mix_Music* music) const
{
    Mix_FreeMusic(music);
}

Mixer& Mixer::Get()
{
    static Mixer mixer;
    return mixer;
}

Mixer::Mixer() = default;

Mixer::~Mixer()
{
    Close();
}

void Mixer::Open(bool silent)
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

bool Mixer::CanRecord()
{
    SDL_version version;
    SDL_GetVersion(&version);
    return version.patch < 50; // from there on, it runs on SDL 3, which locks the mixer while it waits for the recorder
}

void Mixer::OpenFile(const std::filesystem::path& file)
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

// Opening and closing a device block for as long as the sound server doesn't answer, so they run on a thread of their
// own, one after the other. The thread is detached: the game must be able to end before the server answers.
void Mixer::StartDeviceChange(std::function<void()> change)
{
    std::packaged_task<void()> task([change = std::move(change), last = std::move(m_deviceChange)] {
        if (last.valid())
            last.wait();
        change();
    });
    m_deviceChange = task.get_future();
    std::thread([task = std::move(task)]() mutable {
        task();
        SDL_TLSCleanup(); // SDL does this only for its own threads
    }).detach();
}

void Mixer::StartOpening()
{
    m_wanted = true;
    StartDeviceChange([isRetry = m_failed] { OpenDevice(isRetry); });
}

void Mixer::FinishOpening()
{
    m_deviceChange.get();
    m_failed = false;
    m_open = true;
    SetDriver(SDL_GetCurrentAudioDriver()); // another one could take the sound card from a server that restarts
    Mix_AllocateChannels(Channels);
    SetMusicVolume(m_musicVolume);
    SetEffectVolume(m_effectVolume);
    if (!m_musicName.empty())
        PlayMusic(m_musicName);
}

void Mixer::UpdateDevice(double seconds)
{
    if (m_open && SDL_GetAudioDeviceStatus(DeviceId) == SDL_AUDIO_STOPPED) { // it was lost
        ReleaseSounds();
        m_retryDelay = RetryInterval;
    }
    if (!m_wanted || m_open)
        return;
    if (!m_deviceChange.valid()) {
        m_retryDelay -= seconds;
        if (m_retryDelay <= 0)
            StartOpening();
    } else if (m_deviceChange.wait_for(std::chrono::seconds(0)) == std::future_status::ready) {
        try {
            FinishOpening();
        } catch (const std::runtime_error& error) {
            m_retryDelay = RetryInterval;
            if (!std::exchange(m_failed, true))
                LogProblem(
                    fmt::format("No sound device ({}). The game will use the first that appears.", error.what()));
        }
    }
}

void Mixer::Advance(double seconds)
{
    m_time += seconds;
    UpdateDevice(seconds);
    UpdateDucking(seconds);
    UpdateMusic();
    if (m_recorder)
        m_recorder->CaptureAudio(seconds);
}

void Mixer::ReleaseSounds()
{
    if (!std::exchange(m_open, false))
        return;
    Mix_HaltMusic(); // releasing music that fades out would wait for the device
    Mix_HaltChannel(-1);
    m_effects.clear();
    m_music.reset();
    m_nextMusic.reset();
    m_playingName.clear();
}

void Mixer::Close()
{
    m_recorder.reset(); // first, because the device's thread may be blocked by it
    if (!std::exchange(m_wanted, false))
        return;
    ReleaseSounds();
    StopMusic();
    m_failed = false;
    StartDeviceChange(CloseDevice);
    m_deviceChange.wait_for(CloseTimeout);
}

bool Mixer::PlayMusic(const std::string& name)
{
    if (m_open) {
        Music music(Mix_LoadMUS(FindFile(name).c_str()));
        if (!music) {
            LogProblem(fmt::format("The music {} can't be played ({}).", name, SDL_GetError()));
            return false;
        }
        m_nextMusic = std::move(music);
    }
    m_musicName = name;
    return true;
}

void Mixer::UpdateMusic()
{
    if (m_musicName == m_playingName) // it was replaced, but only for less than a frame
        m_nextMusic.reset();
    if (!m_nextMusic)
        return;
    if (!m_playingName.empty()) {
        if (m_interruptedName.empty()) {
            m_interruptedName = m_playingName;
            m_interruptedPosition = Mix_GetMusicPosition(m_music.get());
        }
        m_playingName.clear();
        Mix_FadeOutMusic(FadeMilliseconds);
    }
    if (Mix_PlayingMusic()) // until it has faded out
        return;
    m_music = std::move(m_nextMusic);
    m_playingName = m_musicName;
    if (m_musicName == m_interruptedName) {
        m_interruptedName.clear();
        Mix_FadeInMusicPos(m_music.get(), -1, FadeMilliseconds, m_interruptedPosition);
    } else {
        Mix_FadeInMusic(m_music.get(), -1, StartMilliseconds);
    }
}

void Mixer::StopMusic()
{
    m_musicName.clear();
    m_playingName.clear();
    m_interruptedName.clear();
    m_nextMusic.reset();
    if (m_open)
        Mix_FadeOutMusic(FadeMilliseconds);
}

Mixer::Effect& Mixer::FindEffect(const std::string& name)
{
    const auto [entry, isNew] = m_effects.try_emplace(name);
    auto& takes = entry->second.takes;
    if (isNew) {
        auto file = FindFile(name);
        while (Mix_Chunk* sound = Mix_LoadWAV(file.c_str())) {
            takes.emplace_back(sound);
            file = FindFile(fmt::format("{}.{}", name, takes.size() + 1));
        }
        if (takes.empty())
            LogProblem(fmt::format("The sound {} can't be played ({}).", name, SDL_GetError()));
    }
    return entry->second;
}

bool Mixer::PlayEffect(const std::string& name, bool isLeading)
{
    if (!m_open)
        return false;
    auto& [takes, next, ownRepeatTime] = FindEffect(name);
    if (takes.empty())
        return false;
    int playing = 0;
    for (int channel = 0; channel < Channels; ++channel)
        playing += Mix_Playing(channel) &&
                   std::ranges::any_of(takes, [&](const auto& take) { return take.get() == Mix_GetChunk(channel); });
    const int channel = Mix_GroupAvailable(-1);
    if (playing >= MaxSameEffect || channel < 0)
        return true;
    Mix_Chunk* sound = takes[next].get();
    next = (next + 1) % takes.size();
    const double length = double(sound->alen) / (WavRecorder::Rate * WavRecorder::FrameSize);
    const double pause = std::max(length, RepeatSeconds);
    double& repeatTime = isLeading ? m_leadingRepeatTime : ownRepeatTime;
    const double gain = std::clamp(1 - (repeatTime - m_time) / pause, MinRepeatGain, 1.0);
    repeatTime = std::max(repeatTime, m_time + pause);
    Mix_Volume(channel, ToMixVolume(m_effectVolume * static_cast<float>(gain)));
    Mix_PlayChannel(channel, sound, 0);
    if (isLeading && gain == 1 && m_effectVolume > 0)
        m_duckingSeconds = LeadingShare * length;
    return true;
}

void Mixer::UpdateDucking(double seconds)
{
    const double target = m_duckingSeconds > 0 ? DuckedGain : 1;
    m_duckingSeconds -= seconds;
    if (target == m_duckingGain)
        return;
    m_duckingGain += std::clamp(target - m_duckingGain, -seconds / DuckingAttack, seconds / DuckingRelease);
    SetMusicVolume(m_musicVolume);
}

void Mixer::StopEffects()
{
    if (m_open)
        Mix_HaltChannel(-1);
}

void Mixer::SetMusicVolume(float volume)
{
    m_musicVolume = volume;
    if (m_open)
        Mix_VolumeMusic(ToMixVolume(volume * static_cast<float>(m_duckingGain)));
}

void Mixer::SetEffectVolume(float volume)
{
    m_effectVolume = volume;
    if (m_open)
        Mix_Volume(-1, ToMixVolume(volume));
}

} // namespace lantern
