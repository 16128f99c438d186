#include "ui/SoundService.h"

#include "core/GameOptions.h"
#include "engine/device/Clock.h"
#include "engine/device/Paths.h"
#include "engine/sound/Mixer.h"

#include <algorithm>
#include <fmt/format.h>
#include <sstream>

namespace lantern {

namespace {
constexpr double RepeatSeconds = 0.1;
} // namespace

SoundService& SoundService::Instance()
{
    static SoundService service;
    return service;
}

// Reads the list of all sounds: jingles and effects lower the music while they play.
SoundService::SoundService()
{
    std::istringstream list(ReadFile(Paths::Get().assets / "sound" / "sounds.tsv").value_or(""));
    for (std::string line, name, kind; std::getline(list, line);) {
        std::istringstream(line) >> name >> kind;
        if (kind == "jingle" || kind == "effect")
            m_duckingSounds.insert(kind == "effect" ? "Effect/" + name : name);
    }
}

void SoundService::PlaySound(SoundId sound)
{
    const std::string name(EnumName(sound));
    if (sound > SoundId::BGM_PROLOGUE)
        return PlayEffect(name);
    if (sound == m_eBgm || sound <= SoundId::NONE || GameOptions::Instance().IsSleep())
        return;
    if (Mixer::Get().PlayMusic(name))
        m_eBgm = sound;
}

void SoundService::PlayEffectSoundByName(std::string_view name)
{
    PlayEffect(fmt::format("Effect/{}", name));
}

void SoundService::PlayEffect(std::string name)
{
    if (GameOptions::Instance().IsSleep() || std::ranges::find(m_recent, name, &SoundEntry::name) != m_recent.end())
        return;
    if (Mixer::Get().PlayEffect(name, m_duckingSounds.contains(name)))
        m_recent.push_back({std::move(name), RepeatSeconds});
}

void SoundService::StopBgm()
{
    Mixer::Get().StopMusic();
    m_eBgm = SoundId::NONE;
}

void SoundService::StopAllSounds()
{
    Mixer::Get().StopEffects();
}

void SoundService::Tick()
{
    const double delta = Clock::Get().GetDelta();
    std::erase_if(m_recent, [delta](SoundEntry& entry) { return (entry.time -= delta) <= 0; });
}

} // namespace lantern
