#include "ui/battle/BattleSounds.h"

#include "engine/device/Clock.h"
#include "engine/device/Paths.h"
#include "ui/SoundService.h"

#include <sstream>

namespace lantern {

namespace {
constexpr double SameSoundSeconds = 2.5;
constexpr double AnySoundSeconds = 0.35;
} // namespace

// The list of all sounds names the effects that each of them belongs to: name, kind, seconds, "Slash, SlashMoon".
BattleSounds::BattleSounds()
{
    std::istringstream list(ReadFile(Paths::Get().assets / "sound" / "sounds.tsv").value_or(""));
    for (std::string line; std::getline(list, line);) {
        std::istringstream row(line);
        std::string name, kind, seconds, effect;
        std::getline(row, name, '\t');
        std::getline(row, kind, '\t');
        std::getline(row, seconds, '\t');
        while (kind == "battle" && std::getline(row >> std::ws, effect, ','))
            m_sounds.emplace(effect, name);
    }
}

void BattleSounds::PlayEffect(std::string_view effect)
{
    if (const auto sound = m_sounds.find(effect); sound != m_sounds.end())
        Play(sound->second);
}

void BattleSounds::Play(std::string_view sound)
{
    const double now = Clock::Get().GetTime();
    const auto last = m_lastTimes.try_emplace(std::string(sound), -SameSoundSeconds).first;
    const bool isTap = sound.starts_with("TouchDungeonHit"); // each one is answered
    if (!isTap && (now - last->second < SameSoundSeconds || now - m_lastTime < AnySoundSeconds))
        return;
    last->second = m_lastTime = now;
    SoundService::Instance().PlayEffectSoundByName(sound);
}

} // namespace lantern
