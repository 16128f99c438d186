// Lengths of time: of a day, between saves, while the player is away.
#pragma once

namespace lantern::GameConstants {

inline constexpr int SecondsPerHour = 3600;
inline constexpr int SecondsPerDay = 24 * SecondsPerHour;

// --- saving, and time away ---

inline constexpr float AutoSaveSeconds = 1200;
inline constexpr int IdleKillRate = 5; // kills for each unit of a stage's gold
inline constexpr int DataVersion = 57; // number of the one-time reset of old data

} // namespace lantern::GameConstants
