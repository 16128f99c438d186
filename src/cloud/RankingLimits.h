// Cheat detection: the highest plausible scores for the age of an account. Higher ones come from modified clients and
// are left out of the rankings; the player can play on.
#pragma once

#include "core/BattleTypes.h"
#include "engine/device/Clock.h"

#include <string_view>

namespace lantern {

// The highest stage, damage or rating in this ranking for an account that is so many days old.
double GetPlausibleMaximum(BattleType ranking, double days);

// The same for an account, by its id.
double GetPlausibleMaximum(BattleType ranking, std::string_view userId, UtcTime now);

// UnknownAccountAge for accounts from older worlds, whose ids don't tell it.
double GetAccountAgeDays(std::string_view userId, UtcTime now);
inline constexpr double UnknownAccountAge = 3650;

} // namespace lantern
