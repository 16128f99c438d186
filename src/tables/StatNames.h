// Names and icons of stats. What a stat is called depends on what raises it.
#pragma once

#include "core/StatTypes.h"

#include <string>
#include <string_view>

namespace lantern::GameUtil {

std::string GetCharStatName(StatType type);    // of a fighter
std::string GetBonusStatName(StatType type);   // a bonus for the whole party
std::string GetCostumeStatName(StatType type); // the share of it that costumes give
std::string GetFigureStatName(StatType type);
std::string GetStatName(BonusStatType type);
std::string GetEffectName(RelicEffectType type);

// Sprites of the lobby atlas.
std::string_view GetStatIconName(StatType type);
std::string_view GetGrowStatIconName(GrowStatType type);
std::string_view GetClassIconName(RoleType type);

} // namespace lantern::GameUtil
