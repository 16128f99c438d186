// Names of asset folders, animation clips and sprites. Icons of goods and stats are in GoodsInfo and StatNames.
#pragma once

#include <string_view>

namespace lantern::GameConstants {

// --- folders ---

inline constexpr std::string_view ResPathChar = "Char";
inline constexpr std::string_view ResPathMap = "Map";
inline constexpr std::string_view ResPathSound = "Sound";
inline constexpr std::string_view ResPathSoundEffect = "Sound/Effect";
inline constexpr std::string_view ResPathEffect = "Effect";
inline constexpr std::string_view ResPathUIMain = "UI/Main";
inline constexpr std::string_view ResPathUIBattle = "UI/Battle";
inline constexpr std::string_view ResPathUICommon = "UI/Common";
inline constexpr std::string_view ResPathUIPopup = "UI/Popup";

// --- animation clips of units ---

inline constexpr std::string_view AnimIdle = "Idle";
inline constexpr std::string_view AnimRun = "Run";
inline constexpr std::string_view AnimDamage = "Damage";
inline constexpr std::string_view AnimStun = "Idle";
inline constexpr std::string_view AnimWin = "Win";
inline constexpr std::string_view AnimDie = "Die";
inline constexpr std::string_view AnimPhase = "Phase"; // phase change of a boss
inline constexpr std::string_view AnimSkill01 = "Skill01";
inline constexpr std::string_view AnimSkill02 = "Skill02";
inline constexpr std::string_view AnimSkill03 = "Skill03";
inline constexpr std::string_view AnimSkill04 = "Skill04";
inline constexpr std::string_view AnimSkill05 = "Skill05";

// --- sprites ---

inline constexpr std::string_view IconBuffName = "IconBuff";
inline constexpr std::string_view IconShopAd = "Shop_AD";
inline constexpr std::string_view IconStatGrow = "Icon_Stat_Grow";
inline constexpr std::string_view IconBossRaidCard = "Icon_BossRaid_Card";
inline constexpr std::string_view IconCloverDrop = "Icon_Clover_Drop";

} // namespace lantern::GameConstants
