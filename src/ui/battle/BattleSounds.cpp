#include "ui/battle/BattleSounds.h"

#include "engine/device/Clock.h"
#include "engine/device/Paths.h"
#include "ui/SoundService.h"

#include <algorithm>
#include <sstream>

namespace lantern {

namespace {
constexpr double SameSoundSeconds = 2.5; // at first; the longer a battle lasts, the rarer each sound gets
constexpr double SameSoundGrowth = 1.1;
constexpr double MaxSameSoundSeconds = 10;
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
    Limit& limit = m_limits.try_emplace(std::string(sound), Limit{0, SameSoundSeconds}).first->second;
    if (now < limit.nextTime || now - m_lastTime < AnySoundSeconds)
        return;
    limit = {now + limit.pause, std::min(limit.pause * SameSoundGrowth, MaxSameSoundSeconds)};
    PlayAlways(sound);
}

void BattleSounds::PlayAlways(std::string_view sound)
{
    m_lastTime = Clock::Get().GetTime();
    SoundService::Instance().PlayEffectSoundByName(sound);
}

void BattleSounds::BeginBattle()
{
    m_limits.clear();
}

} // namespace lantern
