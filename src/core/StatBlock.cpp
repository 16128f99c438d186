/*
 * Weighs the stats of a unit into one number: attack, defense, health and recovery form a base
 * scaled by role, and the other stats raise it in proportion.
 */
#include "core/StatBlock.h"

#include "core/constants/Battle.h"

namespace lantern {

double CalcPower(const StatBlock& stats, RoleType role)
{
    using enum StatType;
    constexpr EnumArray<RoleType, double> roleFactors{{1, 1.29, 1.42, 1.44}}; // DEFENSE, MELEE, RANGE, SUPPORT
    // NONE, MAX and unknown roles count as 1 instead of reading outside the array.
    const double factor = role > RoleType::NONE && role < RoleType::MAX ? roleFactors[role] : 1;
    const double mainStats = factor * (stats[ATTACK] + stats[DEFENSE] + stats[HP] * GameConstants::PowerFactor * 0.5 +
                                       stats[HP_RECOVER] * 0.5);
    const double secondaryStats = 5 * stats[CRI_RATE] + 0.67 * stats[CRI_DMG] + 5 * stats[CRI_RATE_DOWN] +
                                  0.67 * stats[CRI_DMG_DOWN] + stats[HIT] + 2 * stats[DODGE] + 2 * stats[DAMAGE_UP] +
                                  5 * stats[DAMAGE_REDUCTION] + 5 * stats[DAMAGE_MITIGATION] +
                                  5 * stats[REDUCTION_RATE];
    // With main stats of 1000 and a secondary sum of 100, the power is 1000 + 1000 * 0.01055 * 100
    // = 2055. If the main stats are 0, so is the power, whatever the others are.
    return mainStats + mainStats * 0.01055 * secondaryStats;
}

} // namespace lantern
