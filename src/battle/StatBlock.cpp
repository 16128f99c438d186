#include "battle/StatBlock.h"

#include "core/constants/Battle.h"

namespace lantern {

double CalcPower(const StatBlock& stats, RoleType role)
{
    using enum StatType;
    constexpr double roles[] = {1, 1.29, 1.42, 1.44}; // DEFENSE, MELEE, RANGE, SUPPORT
    const double factor = role > RoleType::NONE && role < RoleType::MAX ? roles[ToInt(role)] : 1;
    const double basis = factor * (stats[ATTACK] + stats[DEFENSE] + stats[HP] * GameConstants::PowerFactor * 0.5 +
                                   stats[HP_RECOVER] * 0.5);
    const double extras = 5 * stats[CRI_RATE] + 0.67 * stats[CRI_DMG] + 5 * stats[CRI_RATE_DOWN] +
                          0.67 * stats[CRI_DMG_DOWN] + stats[HIT] + 2 * stats[DODGE] + 2 * stats[DAMAGE_UP] +
                          5 * stats[DAMAGE_REDUCTION] + 5 * stats[DAMAGE_MITIGATION] + 5 * stats[REDUCTION_RATE];
    return basis + basis * 0.01055 * extras;
}

} // namespace lantern
