#include "engine/sound/Mixer.h"

#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/sound/WavRecorder.h"

#include <algorithm>
#include <fmt/format.h>
#include <SDL.h>
#include <SDL_mixer.h>
#include <utility>

namespace lantern {

namespace {

constexpr int Channels = 24;     // effects at the same time
constexpr int MaxSameEffect = 3; // of the same effect: more are only louder
constexpr int FadeMilliseconds = 300;
constexpr int BufferFrames = 512; // 12 ms

constexpr double DuckedGain = 0.5; // 6 dB less
constexpr double DuckingAttack = 0.08;
constexpr double DuckingRelease = 0.8;
constexpr double LeadingShare = 0.6; // of an effect's length, after which it fades

int ToMixVolume(float volume)
{
    return static_cast<int>(std::clamp(volume, 0.0f, 1.0f) * MIX_MAX_VOLUME + 0.5f);
}

std::filesystem::path FindFile(const std::string& name)
{
    return Paths::Get().assets / "sound" / (name + ".ogg");
}

} // namespace

void Mixer::Free::operator()(Mix_Chunk* sound) const
{
    Mix_FreeChunk(sound);
}

void Mixer::Free::operator()(_Mix_Music* music) const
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
        SDL_SetHint(SDL_HINT_AUDIODRIVER, "dummy");
    else
        SDL_ResetHint(SDL_HINT_AUDIODRIVER);
    if (!OpenDevice() && !silent) {
        LogProblem(fmt::format("No sound device ({}).", SDL_GetError()));
        Open(true);
    }
}

void Mixer::OpenFile(const std::filesystem::path& file)
{
    Close();
    m_recorder = std::make_unique<WavRecorder>(file);
    SDL_SetHint(SDL_HINT_AUDIODRIVER, "disk");
    SDL_setenv("SDL_DISKAUDIOFILE", m_recorder->GetPipePath().c_str(), 1);
    SDL_setenv("SDL_DISKAUDIODELAY", "0", 1);
    SDL_LogSetPriority(SDL_LOG_CATEGORY_AUDIO, SDL_NUM_LOG_PRIORITIES); // SDL logs a warning for this driver
    if (!OpenDevice())
        throw std::runtime_error(fmt::format("The sound can't be recorded ({}).", SDL_GetError()));
}

bool Mixer::OpenDevice()
{
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0)
        return false;
    if (Mix_OpenAudio(WavRecorder::Rate, AUDIO_S16LSB, 2, BufferFrames) != 0) {
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return false;
    }
    Mix_AllocateChannels(Channels);
    m_open = true;
    SetMusicVolume(m_musicVolume);
    SetEffectVolume(m_effectVolume);
    return true;
}

void Mixer::Advance(double seconds)
{
    UpdateDucking(seconds);
    if (m_recorder)
        m_recorder->CaptureAudio(seconds);
}

void Mixer::Close()
{
    m_recorder.reset(); // first, because the device's thread may be blocked by it
    if (!std::exchange(m_open, false))
        return;
    Mix_HaltChannel(-1);
    m_effects.clear();
    m_music.reset();
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

bool Mixer::PlayMusic(const std::string& name)
{
    if (!m_open)
        return false;
    std::unique_ptr<_Mix_Music, Free> music(Mix_LoadMUS(FindFile(name).c_str()));
    if (!music) {
        LogProblem(fmt::format("The music {} can't be played ({}).", name, SDL_GetError()));
        return false;
    }
    Mix_HaltMusic(); // otherwise the new music would wait until the old one has faded out
    m_music = std::move(music);
    Mix_FadeInMusic(m_music.get(), -1, FadeMilliseconds);
    return true;
}

void Mixer::StopMusic()
{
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
    auto& [takes, next] = FindEffect(name);
    if (takes.empty())
        return false;
    int playing = 0;
    for (int channel = 0; channel < Channels; ++channel)
        playing += Mix_Playing(channel) &&
                   std::ranges::any_of(takes, [&](const auto& take) { return take.get() == Mix_GetChunk(channel); });
    if (playing >= MaxSameEffect)
        return true;
    Mix_Chunk* sound = takes[next].get();
    next = (next + 1) % takes.size();
    Mix_PlayChannel(-1, sound, 0);
    if (isLeading && m_effectVolume > 0)
        m_duckingSeconds = LeadingShare * sound->alen / (WavRecorder::Rate * WavRecorder::FrameSize);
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
