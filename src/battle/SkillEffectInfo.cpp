#include "battle/SkillEffectInfo.h"

#include "core/DenseEnumIndex.h"

#include <array>

namespace lantern {

namespace {
using enum SkillEffectType;

constexpr SkillEffectInfo Rows[] = {
    {.type = BUFF_ATTACK_UP, .castEffect = "BuffUp", .raises = StatType::ATTACK},
    {.type = BUFF_SPEED_UP, .castEffect = "BuffUp"},
    {.type = BUFF_ATTACK_AP_UP, .castEffect = "BuffUp"},
    {.type = BUFF_SHIELD, .buffEffect = "BuffShield", .rule = BuffRule::Shield},
    {.type = BUFF_UNBEATABLE, .buffEffect = "BuffUnbeatable"},
    {.type = BUFF_SHIELD_COUNT, .buffEffect = "BuffShieldCount", .rule = BuffRule::ShieldCount},
    {.type = BUFF_DAMAGE_UP, .castEffect = "BuffUp", .raises = StatType::DAMAGE_UP},
    {.type = BUFF_DEFENCE_UP, .castEffect = "BuffUp", .raises = StatType::DEFENSE},
    {.type = BUFF_DEFENCE_AP_UP, .castEffect = "BuffUp"},
    {.type = BUFF_CRI_RATE_UP, .castEffect = "BuffUp", .raises = StatType::CRI_RATE},
    {.type = BUFF_HEAL_DOT, .rule = BuffRule::Heal},
    {.type = BUFF_HIT_UP, .castEffect = "BuffUp", .raises = StatType::HIT},
    {.type = BUFF_CRI_DAMAGE_UP, .castEffect = "BuffUp", .raises = StatType::CRI_DMG},
    {.type = BUFF_HP_RECOVER_UP, .castEffect = "BuffUp", .raises = StatType::HP_RECOVER},
    {.type = BUFF_DAMAGE_REDUCTION, .castEffect = "BuffUp", .raises = StatType::DAMAGE_REDUCTION},
    {.type = ACTION_STUN, .buffEffect = "BuffStun", .rule = BuffRule::Stun},
    {.type = ACTION_ATTACK_DOWN, .lowers = StatType::ATTACK},
    {.type = ACTION_DEFENCE_DOWN, .lowers = StatType::DEFENSE},
    {.type = ACTION_DOT_DAMAGE, .rule = BuffRule::CasterAttackDot},
    {.type = ACTION_DOT_WORLDBOSS, .rule = BuffRule::OwnHpDot},
    {.type = ACTION_DODGE_DOWN, .lowers = StatType::DODGE},
    {.type = ACTION_CRI_RATE_DOWN, .lowers = StatType::CRI_RATE},
    {.type = ACTION_DOT_DAMAGE_CHANGE, .rule = BuffRule::CasterAttackDot},
    {.type = ACTION_STUN_NOBOSS, .buffEffect = "BuffStun", .rule = BuffRule::Stun},
    {.type = PASSIVE_NO_DIE, .buffEffect = "BuffNoDie"},
};

// Effects without a row have no visuals and only a value.
constexpr auto ByIndex = [] {
    std::array<SkillEffectInfo, DenseIndexCount<SkillEffectType>> infos;
    for (const SkillEffectInfo& row : Rows)
        infos[GetDenseIndex(row.type)] = row;
    return infos;
}();

constexpr auto ByStat = [] {
    std::array<StatEffects, ToInt(StatType::MAX)> effects;
    for (const SkillEffectInfo& row : Rows) {
        if (row.raises != StatType::NONE)
            effects[ToInt(row.raises)].raise = row.type;
        if (row.lowers != StatType::NONE)
            effects[ToInt(row.lowers)].lower = row.type;
    }
    return effects;
}();
} // namespace

const SkillEffectInfo& GetSkillEffectInfo(SkillEffectType type)
{
    return ByIndex[GetDenseIndex(type)];
}

const StatEffects& GetStatEffects(StatType stat)
{
    return ByStat.at(ToInt(stat));
}

} // namespace lantern
