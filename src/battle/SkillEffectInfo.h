// Table of the skill effects: visuals, changed stats, and rules of buffs such as shields, stuns and damage over time
// (DoT).
#pragma once

#include "core/BattleTypes.h"
#include "core/StatTypes.h"

#include <string_view>

namespace lantern {

// Effect of a buff other than changing a stat.
enum class BuffRule
{
    None,
    Shield,      // its value absorbs damage
    ShieldCount, // its value absorbs hits
    Stun,
    Heal,            // every second, per cent of the unit's own HP
    CasterAttackDot, // every second, per cent of the caster's attack
    OwnHpDot         // every second, per cent of the unit's own HP
};

struct SkillEffectInfo
{
    SkillEffectType type = SkillEffectType::NONE;
    std::string_view castEffect = {}; // shown once on the target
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

} // namespace lantern
