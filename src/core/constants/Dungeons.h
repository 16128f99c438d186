// Constants of dungeons: ticket refills, numbers of stages, and rewards of the reward tracks. Unlock stages and clear
// conditions are in DungeonTable.
#pragma once

#include <cstdint>

namespace lantern::GameConstants {

inline constexpr std::int64_t DungeonRewardMultiplier = 150; // stage kills that one in the gold or exp dungeon is worth
inline constexpr int TicketRechargeSeconds = 14400;
inline constexpr int DailyDungeonTicketRefill = 2;
inline constexpr int BossRaidTicketRefill = 2;
inline constexpr int AdventureChapterCount = 80;
inline constexpr int AdventureViewSlotCount = 10; // stages of a chapter
inline constexpr int EventDungeonStageCount = 10;
inline constexpr int TrainingStepReward = 1000;
inline constexpr int TouchStepReward = 50;
inline constexpr int AvoidStepReward = 50;
inline constexpr int AvoidCloverCap = 1000; // a day

} // namespace lantern::GameConstants
