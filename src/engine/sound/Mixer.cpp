#include "engine/sound/Mixer.h"

#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/sound/WavRecorder.h"

#include <algorithm>
#include <fmt/format.h>
#include <SDL.h>

namespace lantern {

namespace {

constexpr int Channels = 24;          // effects at the same time
constexpr int MaxSameEffect = 3;      // of the same effect: more are only louder
constexpr double RepeatSeconds = 0.4; // or an effect's length: one that repeats sooner is quieter
constexpr double MinRepeatGain = 0.25;
constexpr double LeadingShare = 0.6; // of an effect's length, after which it fades

std::filesystem::path FindFile(const std::string& name)
{
    return Paths::Get().assets / "sound" / (name + ".ogg");
}

} // namespace

Mixer& Mixer::Get()
{
    static Mixer mixer;
    return mixer;
}

Mixer::Mixer() : m_device([this] { OnDeviceOpened(); }, [this] { OnDeviceClosing(); }) {}

Mixer::~Mixer()
{
    Close();
}

void Mixer::Open(bool silent)
{
    m_device.Open(silent);
}

bool Mixer::CanRecord()
{
    return SoundDevice::CanRecord();
}

void Mixer::OpenFile(const std::filesystem::path& file)
{
    m_device.OpenFile(file);
}

void Mixer::Advance(double seconds)
{
    m_time += seconds;
    m_music.Advance(seconds);
    m_device.Advance(seconds);
}

void Mixer::Close()
{
    m_device.Close();
    m_music.Stop();
}

void Mixer::OnDeviceOpened()
{
    Mix_AllocateChannels(Channels);
    SetEffectVolume(m_effectVolume);
    m_music.OnDeviceOpened();
}

void Mixer::OnDeviceClosing()
{
    m_music.OnDeviceClosing();
    StopEffects();
    m_effects.clear();
}

bool Mixer::PlayMusic(const std::string& name)
{
    return m_music.Play(FindFile(name));
}

void Mixer::StopMusic()
{
    m_music.Stop();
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
    if (!m_device.IsOpen())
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
        m_music.Duck(LeadingShare * length);
    return true;
}

void Mixer::StopEffects()
{
    if (m_device.IsOpen())
        Mix_HaltChannel(-1);
}

void Mixer::SetMusicVolume(float volume)
{
    m_music.SetVolume(volume);
}

void Mixer::SetEffectVolume(float volume)
{
    m_effectVolume = volume;
    if (m_device.IsOpen())
        Mix_Volume(-1, ToMixVolume(volume));
}

} // namespace lantern
