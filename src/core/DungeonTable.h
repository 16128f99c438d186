// Table of the dungeons with tickets: name and pictures, unlock stage, reward, clear condition, and the steps of guide
// and story that count them. Their battles are in battle/BattleTypeInfo.cpp.
#pragma once

#include "core/BattleTypes.h"
#include "core/FeatureTypes.h"
#include "core/GoodsTypes.h"

#include <span>
#include <string_view>
#include <vector>

namespace lantern {

enum class TextId : int;

// How the reward of a dungeon is calculated.
enum class DungeonRewardRule
{
    None,
    Duel,   // by the player's tier, for victories and defeats
    Kills,  // an amount for each defeated enemy
    Damage, // by the damage to the boss
    Stage,  // the amount in the stage's row
    Relic,  // the relic in the stage's row of the RelicDungeon table
    Cards   // heroes, pets or figures, drawn by the stage's rates
};

struct DungeonInfo
{
    BattleType type;
    GoodsType ticket = GoodsType::NONE;
    TextId name;
    std::string_view picture; // background in the list of dungeons
    std::string_view icon;    // on the dungeon's screen
    TextId goal;
    DungeonRewardRule rewardRule;
    GoodsType reward = GoodsType::NONE;
    TextId record{};               // label of the best result, or of the reward with the rule Stage
    int unlockStage = 0;           // best stage that unlocks the dungeon
    int clearScore = 0;            // unlocks the next stage and sweeps; 0: there is only one stage
    bool bRewardsOnlyWins = false; // a defeat costs no ticket
    GuideProgressType guide = GuideProgressType::NONE;
    StoryProgressType story = StoryProgressType::NONE;
    bool bStoryCountsSweeps = false; // each single one; else a sweep counts once

    constexpr bool HasStages() const
    {
        return rewardRule != DungeonRewardRule::Duel && rewardRule != DungeonRewardRule::Damage;
    }
};

std::span<const DungeonInfo> GetDungeonInfos();
const DungeonInfo* FindDungeonInfo(BattleType type);
const std::vector<BattleType>& GetListedDungeons(); // by unlock stage

} // namespace lantern
