// What sets the effects of skills apart, a row each: what they look like and what their buff does while it lasts.
#pragma once

#include "core/BattleTypes.h"
#include "core/StatTypes.h"

#include <cstddef>
#include <string_view>

namespace lantern {

// What a buff does besides changing a stat.
enum class BuffRule
{
    None,
    Shield,      // its value absorbs damage
    ShieldCount, // its value absorbs hits
    Stun,
    Heal,  // every second, per cent of the unit's own HP
    Burn,  // every second, per cent of the caster's attack
    Wither // every second, per cent of the unit's own HP
};

struct SkillEffectInfo
{
    SkillEffectType type = SkillEffectType::NONE;
    std::string_view castEffect = {}; // shown once on whoever it is cast on
    std::string_view buffEffect = {}; // shown while the buff lasts
    BuffRule rule = BuffRule::None;
    StatType raises = StatType::NONE;
    StatType lowers = StatType::NONE;
};

const SkillEffectInfo& GetSkillEffectInfo(SkillEffectType type);

// The effects that raise and lower a stat.
struct StatEffects
{
    SkillEffectType raise = SkillEffectType::NONE;
    SkillEffectType lower = SkillEffectType::NONE;
};
const StatEffects& GetStatEffects(StatType stat);

// Effects have numbers with wide gaps; this gives each a place in an array. NONE has one too.
inline constexpr std::size_t SkillEffectPlaces = 53;
constexpr std::size_t GetSkillEffectPlace(SkillEffectType type)
{
    const int number = ToInt(type);
    if (number > 14000)
        return std::size_t(number - 14001) + 52;
    if (number > 13000)
        return std::size_t(number - 13001) + 25;
    return number > 12000 ? std::size_t(number - 12001) + 1 : 0;
}

} // namespace lantern
