// Constants of summons (gacha), with their pity, and of games of chance.
#pragma once

namespace lantern::GameConstants {

inline constexpr int SummonLevelMax = 10;
inline constexpr int DailyAdSummonCount = 3; // of heroes, pets and clovers each
inline constexpr int StandardCeiling =
    2000; // pity of the standing banner: summons for a guaranteed card of the top rarity
inline constexpr int PickUpCeiling = 3000;    // pity of featured banners
inline constexpr int PickUpStepLimit = 20000; // summons after which a featured banner has no more steps, only its pity
inline constexpr float PickUpProbability = 50;
inline constexpr int DiceBoardCellCount = 16;
inline constexpr int RouletteSlotCount = 15;
inline constexpr int CloverDrawCost = 100;

} // namespace lantern::GameConstants
