// Constants of time, saves and idle rewards.
#pragma once

namespace lantern::GameConstants {

inline constexpr int SecondsPerHour = 3600;
inline constexpr int SecondsPerDay = 24 * SecondsPerHour;

inline constexpr float AutoSaveSeconds = 1200;
inline constexpr int IdleKillRate = 5; // kills for each unit of a stage's gold
inline constexpr int DataVersion = 57; // of the one-time migration of old saves

} // namespace lantern::GameConstants
