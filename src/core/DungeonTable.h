// The dungeons that are entered with tickets, a row each: how they look, what opens them, what they pay, when a stage
// counts as cleared, and which steps of guide and story count them. Their battles are in battle/BattleTypeInfo.cpp.
#pragma once

#include "core/BattleTypes.h"
#include "core/FeatureTypes.h"
#include "core/GoodsTypes.h"

#include <span>
#include <string_view>
#include <vector>

namespace lantern {

enum class TextId : int;

// What a dungeon pays.
enum class DungeonPay
{
    None,
    Duel,   // by the player's league, won or lost
    Kills,  // for each enemy that was struck down
    Damage, // for what the boss has lost
    Stage,  // as much as the stage's row says
    Relic,  // a relic, which the stage has in a table of its own
    Cards   // heroes, pets or figures, drawn by the stage's rates
};

struct DungeonInfo
{
    BattleType type;
    GoodsType ticket = GoodsType::NONE;
    TextId name;
    std::string_view picture; // behind its name in the list of dungeons
    std::string_view icon;    // on its own screen
    TextId goal;
    DungeonPay pay;
    GoodsType reward = GoodsType::NONE;
    TextId record{};            // what the best result is called; of a Stage what is paid
    int unlockStage = 0;        // best stage
    int clearScore = 0;         // opens the next stage, and sweeps; 0: there is only one stage
    bool bPaysOnlyWins = false; // a lost battle costs no ticket
    GuideProgressType guide = GuideProgressType::NONE;
    StoryProgressType story = StoryProgressType::NONE;
    bool bStoryCountsSweeps = false; // each one, or all of them as one

    constexpr bool HasStages() const { return pay != DungeonPay::Duel && pay != DungeonPay::Damage; }
};

std::span<const DungeonInfo> GetDungeonInfos();
const DungeonInfo* FindDungeonInfo(BattleType type);
const std::vector<BattleType>& GetListedDungeons(); // as the player sees them, by the stage that opens them

} // namespace lantern
