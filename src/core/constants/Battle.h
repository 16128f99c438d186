// Constants of battles: waves, clear scores, time limits, base stats and speeds.
#pragma once

#include <array>
#include <cstdint>

namespace lantern::GameConstants {

inline constexpr int StageMonsterCount = 20; // enemies of a wave
inline constexpr int WaveCount = 4;
inline constexpr int TowerWaveUnitCount = 6;
inline constexpr int BossRetryLimit = 5;
inline constexpr std::int64_t StageBossReadyScore = 0;
inline constexpr int ReviewOfferMinValue = 20;

// Enemies to defeat to clear a stage.
inline constexpr int ClearScoreGoldExpDungeon = 40; // and breakthrough dungeon
inline constexpr int ClearScoreRelicDungeon = 1;    // and ifrit dungeon
inline constexpr int ClearScoreTotemDungeon = 3;
inline constexpr int ClearScoreFigureDungeon = 9;
inline constexpr int ClearScoreAdventure = StageMonsterCount * WaveCount; // and pet treasure, daily dungeon
inline constexpr int ClearScoreTower = TowerWaveUnitCount * WaveCount;
inline constexpr int ClearScoreTowerChar = 3;
inline constexpr int ClearScoreEventDungeon = 10;
inline constexpr int ClearScoreBossRaid = 3;

// In seconds.
inline constexpr float TimeLimitStageBoss = 20;    // and boss raid
inline constexpr float TimeLimitShortDungeon = 20; // tap hunt and breakthrough dungeon
inline constexpr float TimeLimitDungeon = 40;
inline constexpr float TimeLimitArena = 40;

// Stats before any growth.
inline constexpr double BaseHit = 100;
inline constexpr double BaseDodge = 50;
inline constexpr double BaseCriRate = 10;
inline constexpr double BaseCriDmg = 50;
inline constexpr double PowerFactor = 0.1;

inline constexpr float PlayerMoveSpeed = 8; // own party and pet
inline constexpr float DuelMoveSpeed = 10;  // another player's party
inline constexpr float EnemyMoveSpeed = 5;
inline constexpr float FieldHalfSize = 15;
inline constexpr float BigBossScale = 2;

inline constexpr std::array FigureDungeonCharIds = {40402, 40417, 40409, 40001, 40406, 40413, 40411, 40412, 40005};
inline constexpr std::array DailyDungeonCharIds = {
    40001, 40002, 40003, 40004, 40005, 40101, 40102, 40103, 40104, 40105, 40201, 40202, 40203, 40204, 40205,
    40301, 40302, 40303, 40304, 40305, 40401, 40402, 40403, 40404, 40405, 40406, 40407, 40408, 40409, 40410,
    40411, 40412, 40413, 40414, 40415, 40416, 40417, 40418, 40419, 40420, 40421, 40422, 40424, 40425, 40426};

} // namespace lantern::GameConstants
