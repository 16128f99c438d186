/*
 * Turns stat, bonus and relic effect types into localized names and sprite names. Most lookups
 * index a constant table by the enum value, so each table must keep the order of its enum. Names
 * of the four main stats for costumes, emblems, seals and raids are computed instead, as the text
 * id of attack plus the stat's number. GetStatName and GetEffectName first work out the source of
 * a bonus and then pass on to the simpler functions. The texts come from the loaded tables, so a
 * name follows the language of the last load.
 */
#include "tables/StatNames.h"

#include "core/GameNumber.h"
#include "core/TextId.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"

namespace lantern::GameUtil {

namespace {

// The icon is shared by both names. The unit name describes one unit's own stat, the bonus name a
// bonus for the whole party; some stats, such as critical rate, use one text for both.
struct StatInfo
{
    std::string_view icon;
    TextId unitName;
    TextId bonusName;
};

using enum TextId;

// In the order of StatType.
constexpr EnumArray<StatType, StatInfo> Stats{{
    {"Ic_Str", StatAttack, StatFinalAttack},
    {"Ic_Def", StatDefense, StatFinalDefense},
    {"Ic_HP", StatHp, StatFinalHp},
    {"Ic_HP_Recover", StatHpRecovery, StatFinalHpRecovery},
    {"Ic_Cri", StatCritRate, StatCritRate},
    {"Ic_CriDmg", StatCritDamage, StatCritDamage},
    {"Ic_Hit", StatAccuracy, StatAccuracy},
    {"Ic_Dodge", StatEvasion, StatEvasion},
    {"Ic_Str", StatAttack, StatFinalAttack}, // DAMAGE_UP
    {"Ic_Str", StatAttack, StatFinalAttack}, // DAMAGE_REDUCTION
    {"Ic_Cri_Down", StatCritResist, StatFinalAttack},
    {"Ic_CriDmg_Down", StatCritDamageResist, StatFinalAttack},
    {"Ic_Str", StatAttack, StatFinalAttack}, // REDUCTION_RATE
    {"Ic_Damage_Mitigation", StatAttack, StatMitigation},
}};

const StatInfo& GetInfo(StatType type)
{
    // The bounds check protects the index: NONE, MAX and values outside them get the first entry,
    // attack, so callers need no check of their own.
    return type > StatType::NONE && type < StatType::MAX ? Stats[type] : Stats.front();
}

// In the order of GrowStatType.
constexpr EnumArray<GrowStatType, std::string_view> GrowIcons{{
    "Ic_Str",
    "Ic_Def",
    "Ic_HP",
    "Ic_HP_Recover", // GOLD
    "Ic_Str",
    "Ic_Def",
    "Ic_HP",
    "Ic_HP_Recover", // LEVEL
    "Ic_Gold",
    "Ic_Exp",
    "Ic_Str",
    "Ic_Def",
    "Ic_HP",
    "Ic_HP_Recover", // WORLDBOSS
    "Ic_Str",
    "Ic_Def",
    "Ic_HP",
    "Ic_HP_Recover",
    "Ic_Gold",
    "Ic_Exp",
    "Ic_Str", // TRAINING
    "Ic_Cri",
    "Ic_CriDmg",
    "Ic_Cri_Down",
    "Ic_CriDmg_Down",
    "Ic_Damage_Up",
    "Ic_Damage_Down", // TOTEM
    "Ic_Hit",
    "Ic_Dodge",
    "Ic_Str",
    "Ic_Def",
    "Ic_HP",
    "Ic_HP_Recover", //
    "Ic_Gold",
    "Ic_Exp",
    "Ic_Hit",
    "Ic_Dodge", // EMBLEM
    "Ic_Str_Emblem",
    "Ic_Def_Emblem",
    "Ic_HP_Emblem",
    "Ic_HP_Recover_Emblem", //
    "Ic_Reduction_Rate",
    "Ic_Damage_Down",
    "Ic_Hit",
    "Ic_Dodge", // SEAL
    "Ic_Str_Emblem",
    "Ic_Def_Emblem",
    "Ic_HP_Emblem",
    "Ic_HP_Recover_Emblem", //
}};

// In the order of RelicEffectType.
constexpr EnumArray<RelicEffectType, TextId> RelicEffects{{
    {},
    GoldDungeon,
    ExpDungeon,
    WorldBoss,
    Arena,
    RelicEnhanceCost,
    StatFinalAttack,
    StatFinalDefense,
    StatFinalHp,
    StatFinalHpRecovery,
    StatAccuracy,
    StatEvasion,
    ExpGain,
    GoldGain,
    RelicMonsterAttack,
    RelicMonsterDefense,
    RelicMonsterHp,
    TotemDamage,
    GrowthDamageReduction,
    StatCritRate,
    StatCritDamage,
    {}, // figure bonuses, see GetFigureStatName
    {},
    {},
    {},
    StatCritResist,
    StatCritDamageResist,
    StatAccuracy,
    StatEvasion,
    ExpGain,
    GoldGain,
    StatGuardChance,
    GlobalArena,
}};

constexpr int MainStatCount = 4; // attack, defense, HP and HP recovery have separate names for each source

// The names of one source have consecutive ids, attack first.
std::string GetMainStatName(TextId attack, int stat)
{
    // With attack as 0, stat 2 gives the id two after attack, which is HP. The caller must keep
    // `stat` from 0 to 3, and a new text id must not be inserted within such a run of four.
    return GetText(static_cast<int>(attack) + stat);
}

} // namespace

std::string GetCharStatName(StatType type)
{
    return GetText(GetInfo(type).unitName);
}

std::string GetBonusStatName(StatType type)
{
    return GetText(GetInfo(type).bonusName);
}

std::string GetCostumeStatName(StatType type)
{
    const int stat = ToInt(type);
    // Only the four main stats have costume names. Any other stat, such as number 5, falls back to
    // 0 and gets the costume attack name rather than the id of an unrelated text.
    return GetMainStatName(StatCostumeAttack, stat >= 0 && stat < MainStatCount ? stat : 0);
}

std::string GetFigureStatName(StatType type)
{
    const int stat = ToInt(type);
    // Checked before the format, so that a stat without a figure name yields the plain attack
    // name.
    if (stat < 0 || stat >= MainStatCount)
        return GetText(StatAttack);
    // The figure text is a pattern, and the unit's name of the stat is put into it.
    return Format(GetText(FigureStat), GetCharStatName(type));
}

// From ATTACK_FIGURE on, the members come in blocks of four, one block for each source, in the
// order of the cases below. Within a block the order is attack, defense, HP, HP recovery.
std::string GetStatName(BonusStatType type)
{
    const int firstOfSource = ToInt(BonusStatType::ATTACK_FIGURE);
    if (ToInt(type) < firstOfSource)
        return GetBonusStatName(static_cast<StatType>(type)); // these first members are the same
    // The remainder is the stat and the quotient is the source. The member 9 places after
    // ATTACK_FIGURE gives 9 % 4 = 1 and 9 / 4 = 2, so it is the defense bonus of seals.
    const int stat = (ToInt(type) - firstOfSource) % MainStatCount;
    switch ((ToInt(type) - firstOfSource) / MainStatCount) {
    case 0:
        return GetFigureStatName(static_cast<StatType>(stat));
    case 1:
        return GetMainStatName(StatEmblemAttack, stat);
    case 2:
        return GetMainStatName(StatSealAttack, stat);
    case 3:
        return GetMainStatName(StatCostumeAttack, stat);
    case 4:
        return GetMainStatName(StatRaidAttack, stat);
    // Reached from 20 places after ATTACK_FIGURE on, past the five known sources.
    default:
        return GetText(StatFinalAttack);
    }
}

std::string GetEffectName(RelicEffectType type)
{
    // The figure effects run opposite to StatType, so the distance from FIGURE_ATTACK is the stat:
    // 0 for attack itself, 1 for the member just before it, which is defense. They must be caught
    // here, because their entries in RelicEffects are blank.
    if (type >= RelicEffectType::FIGURE_HP_RECOVER && type <= RelicEffectType::FIGURE_ATTACK) // attack comes last
        return GetFigureStatName(static_cast<StatType>(ToInt(RelicEffectType::FIGURE_ATTACK) - ToInt(type)));
    // An unknown effect gives an empty string, not the attack name as for stats.
    return type > RelicEffectType::NONE && type < RelicEffectType::MAX ? GetText(RelicEffects[type]) : "";
}

// The view refers to a string literal, so it stays valid for the whole run; this holds for the
// other icon functions, too.
std::string_view GetStatIconName(StatType type)
{
    return GetInfo(type).icon;
}

std::string_view GetGrowStatIconName(GrowStatType type)
{
    // Out-of-range types get the first icon, as in GetInfo.
    return type > GrowStatType::NONE && type < GrowStatType::MAX ? GrowIcons[type] : GrowIcons.front();
}

std::string_view GetClassIconName(RoleType type)
{
    constexpr EnumArray<RoleType, std::string_view> Icons{{"Ic_Def", "Ic_Str", "Ic_Range", "Ic_Skill"}};
    // The fallback is the attack icon, which is the second entry here, not the first.
    return type > RoleType::NONE && type < RoleType::MAX ? Icons[type] : "Ic_Str";
}

} // namespace lantern::GameUtil
