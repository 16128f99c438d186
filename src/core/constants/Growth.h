// Constants of growth: heroes, pets, figures, costumes and the growth screen.
#pragma once

#include <array>

namespace lantern::GameConstants {

inline constexpr int CharSkillEntryCount = 3;
inline constexpr int CharTranscendMax = 10;
inline constexpr int PetTranscendMax = 10;
inline constexpr int CostumeTranscendMax = 3;
inline constexpr int CostumeCraftCost = 22000;
inline constexpr double CostumeBonusFactor = 3;
inline constexpr int FameLevelStep = 10; // fame levels for each ascension
inline constexpr int PotentialSlotCount = 10;
inline constexpr std::array<float, 5> PotentialGradeRates = {37, 30, 20, 10, 3}; // per cent
inline constexpr int FigureCardStep = 5;
inline constexpr std::array FigureSummonRates = {30, 25, 20, 15, 10}; // per cent
inline constexpr int LevelStatCapStep = 5000;
inline constexpr int ResetCostCrystal = 5000; // of every reset
inline constexpr int RelicCopyCrystal = 100;  // for a copy of a relic at its highest level
inline constexpr int BossRaidDiceCount = 5;
inline constexpr int BossRaidRollCost = 100;

} // namespace lantern::GameConstants
