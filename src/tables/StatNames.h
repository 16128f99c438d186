// Localized names and icons of stats. The name also depends on the source of a bonus.
#pragma once

#include "core/StatTypes.h"

#include <string>
#include <string_view>

namespace lantern::GameUtil {

std::string GetCharStatName(StatType type);    // of a unit
std::string GetBonusStatName(StatType type);   // a bonus for the whole party
std::string GetCostumeStatName(StatType type); // a bonus from costumes
std::string GetFigureStatName(StatType type);
std::string GetStatName(BonusStatType type);
std::string GetEffectName(RelicEffectType type);

// Sprites of the lobby atlas.
std::string_view GetStatIconName(StatType type);
std::string_view GetGrowStatIconName(GrowStatType type);
std::string_view GetClassIconName(RoleType type);

} // namespace lantern::GameUtil
