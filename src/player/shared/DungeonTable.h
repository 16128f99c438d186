// The twelve dungeons of the hub as data: what opens them, when a stage counts as cleared, and who wants to know.
#pragma once

#include "core/BattleTypes.h"
#include "core/FeatureTypes.h"
#include "core/GoodsTypes.h"

#include <span>

namespace lantern {

struct DungeonInfo
{
    BattleType type;
    GoodsType ticket;
    int nameText;
    int unlockStage = 0;        // best stage
    int clearScore = 0;         // opens the next stage, and sweeps; 0: there is only one stage
    bool bPaysOnlyWins = false; // a lost battle costs no ticket
    GuideProgressType guide = GuideProgressType::NONE;
    StoryProgressType story = StoryProgressType::NONE;
    bool bStoryCountsSweeps = false; // each one, or all of them as one
};

std::span<const DungeonInfo> GetDungeonInfos(); // in the order in which the player's records keep them
const DungeonInfo* FindDungeonInfo(BattleType type);

} // namespace lantern
