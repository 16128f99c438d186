// The stats of one fighter, and what they are worth together.
#pragma once

#include "core/StatTypes.h"

namespace lantern {

using StatBlock = EnumArray<StatType, double>;

// One number to compare fighters by.
double CalcPower(const StatBlock& stats, RoleType role);

} // namespace lantern
