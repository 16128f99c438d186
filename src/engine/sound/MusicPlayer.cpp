#include "engine/sound/MusicPlayer.h"

#include "engine/device/Log.h"
#include "engine/sound/SoundDevice.h"

#include <algorithm>
#include <fmt/format.h>
#include <utility>

namespace lantern {

namespace {

constexpr int FadeMilliseconds = 500;
constexpr int StartMilliseconds = 20; // shorter than the first note, but without a click

constexpr double DuckedGain = 0.5; // 6 dB less
constexpr double DuckingAttack = 0.08;
constexpr double DuckingRelease = 0.8;

} // namespace

bool MusicPlayer::Play(const std::filesystem::path& file)
{
    Track track{file, nullptr};
    if (m_device.IsOpen()) {
        track.music.reset(Mix_LoadMUS(file.c_str()));
        if (!track.music) {
            LogProblem(fmt::format("The music {} can't be played ({}).", file.stem().string(), SDL_GetError()));
            return false;
        }
    }
    m_next = std::move(track);
    return true;
}

void MusicPlayer::Stop()
{
    m_current.file.clear();
    m_next = {};
    m_interrupted = {};
    if (m_device.IsOpen())
        Mix_FadeOutMusic(FadeMilliseconds);
}

void MusicPlayer::SetVolume(float volume)
{
    m_volume = volume;
    if (m_device.IsOpen())
        Mix_VolumeMusic(ToMixVolume(volume * static_cast<float>(m_duckingGain)));
}

void MusicPlayer::Duck(double seconds)
{
    m_duckingSeconds = seconds;
}

void MusicPlayer::Advance(double seconds)
{
    UpdateDucking(seconds);
    if (!m_next.music)
        return;
    if (m_next.file == m_current.file) { // it was replaced, but only for less than a frame
        m_next = {};
        return;
    }
    if (!m_current.file.empty()) {
        if (m_interrupted.file.empty())
            m_interrupted = {m_current.file, Mix_GetMusicPosition(m_current.music.get())};
        m_current.file.clear();
        Mix_FadeOutMusic(FadeMilliseconds);
    }
    if (!Mix_PlayingMusic()) // it has faded out
        StartNext();
}

void MusicPlayer::StartNext()
{
    m_current = std::exchange(m_next, {});
    Mix_Music* music = m_current.music.get();
    if (m_current.file == m_interrupted.file)
        Mix_FadeInMusicPos(music, -1, FadeMilliseconds, std::exchange(m_interrupted, {}).seconds);
    else
        Mix_FadeInMusic(music, -1, StartMilliseconds);
}

void MusicPlayer::UpdateDucking(double seconds)
{
    const double target = m_duckingSeconds > 0 ? DuckedGain : 1;
    m_duckingSeconds -= seconds;
    if (target == m_duckingGain)
        return;
    m_duckingGain += std::clamp(target - m_duckingGain, -seconds / DuckingAttack, seconds / DuckingRelease);
    SetVolume(m_volume);
}

void MusicPlayer::OnDeviceOpened()
{
    SetVolume(m_volume);
    if (!m_next.file.empty())
        Play(m_next.file);
}

void MusicPlayer::OnDeviceClosing()
{
    Mix_HaltMusic(); // releasing music that fades out would wait for the device
    m_next = {m_next.file.empty() ? m_current.file : m_next.file, nullptr};
    m_current = {};
}

} // namespace lantern
