// Summons and games of chance.
#pragma once

namespace lantern::GameConstants {

inline constexpr int SummonLevelMax = 10;
inline constexpr int DailyAdSummonCount = 3;  // of heroes, pets and clovers each
inline constexpr int StandardCeiling = 2000;  // summons on the standing banner up to a hero of one's choice
inline constexpr int PickUpCeiling = 3000;    // the same on featured banners
inline constexpr int PickUpStepLimit = 20000; // from here on a featured banner works by its ceiling
inline constexpr float PickUpProbability = 50;
inline constexpr int DiceBoardCellCount = 16;
inline constexpr int RouletteSlotCount = 15;
inline constexpr int CloverDrawCost = 100;

} // namespace lantern::GameConstants
