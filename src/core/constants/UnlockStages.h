// Best stages that unlock features.
#pragma once

namespace lantern::GameConstants {

inline constexpr int DailyDungeonUnlockStage = 100;
inline constexpr int InviteFriendStage = 100;
inline constexpr int TreasureCharUnlockStage = 200; // and the avoid dungeon
inline constexpr int TrainingUnlockStage = 300;
inline constexpr int RelicUnlockStage = 500; // and the rewards of the stage and world boss rankings
inline constexpr int PetUnlockStage = 1000;
inline constexpr int AdvancementUnlockStage = 1000;
inline constexpr int TowerCharUnlockStage = 1500;
inline constexpr int ArenaUnlockStage = 2000; // and potential
inline constexpr int IfritUnlockStage = 3000;
inline constexpr int TotemUnlockStage = 5000;
inline constexpr int FigureUnlockStage = 7000;
inline constexpr int GuildUnlockStage = 8000; // and emblem and seal
inline constexpr int BreakThroughUnlockStage = 10000;
inline constexpr int ArenaGlobalUnlockStage = 12000; // and fame
inline constexpr int BossRaidUnlockStage = 14000;

} // namespace lantern::GameConstants
