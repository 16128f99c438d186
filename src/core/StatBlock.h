// The stats of a unit, and its power: one number to compare units.
#pragma once

#include "core/StatTypes.h"

namespace lantern {

using StatBlock = EnumArray<StatType, double>;

double CalcPower(const StatBlock& stats, RoleType role);

} // namespace lantern
