/*
 * Holds one constant row for each dungeon and gives access to it in three ways: the whole table,
 * one row by its battle type, or the battle types sorted by unlock stage. The rows are checked
 * while compiling, so an incomplete one stops the build instead of reaching a screen. The table
 * never changes and lives as long as the program, so the spans and pointers handed out stay valid.
 * The sorted list is derived from the rows on first use and needs no upkeep of its own.
 */
#include "core/DungeonTable.h"

#include "core/constants/Battle.h"
#include "core/constants/UnlockStages.h"
#include "core/TextId.h"

#include <algorithm>
#include <array>
#include <map>

namespace lantern {

namespace {

using namespace GameConstants;
using Guide = GuideProgressType;
using Story = StoryProgressType;

// Fields must follow their order in DungeonInfo, and one left out takes its default there: the
// gold, experience and world boss rows name no unlockStage and so get 0. Row order matters too, as
// it decides between dungeons with equal unlock stages in GetListedDungeons. Rows with the rules
// Relic, Stage and Cards set bRewardsOnlyWins; those with Kills, Damage and Duel leave it false.
// Some clear scores are shared: ClearScoreGoldExpDungeon also serves the breakthrough dungeon, and
// ClearScoreRelicDungeon the Ifrit dungeon, so changing either constant moves several dungeons.
constexpr std::array Dungeons = {
    DungeonInfo{.type = BattleType::GOLD_DUNGEON,
                .ticket = GoodsType::GOLD_TICKET,
                .name = TextId::GoldDungeon,
                .picture = "Dungeon_Gold",
                .icon = "Cost_Gold",
                .goal = TextId::GoalDefeatMany,
                .rewardRule = DungeonRewardRule::Kills,
                .reward = GoodsType::GOLD,
                .record = TextId::BestKills,
                .clearScore = ClearScoreGoldExpDungeon,
                .guide = Guide::GOLD_DUNGEON},
    DungeonInfo{.type = BattleType::EXP_DUNGEON,
                .ticket = GoodsType::EXP_TICKET,
                .name = TextId::ExpDungeon,
                .picture = "Dungeon_Exp",
                .icon = "Cost_Exp",
                .goal = TextId::GoalDefeatMany,
                .rewardRule = DungeonRewardRule::Kills,
                .reward = GoodsType::EXP,
                .record = TextId::BestKills,
                .clearScore = ClearScoreGoldExpDungeon,
                .guide = Guide::EXP_DUNGEON},
    DungeonInfo{.type = BattleType::WORLDBOSS,
                .ticket = GoodsType::WORLDBOSS_TICKET,
                .name = TextId::WorldBoss,
                .picture = "Dungeon_WorldBoss",
                .icon = "Icon_WorldBoss",
                .goal = TextId::GoalWorldBoss,
                .rewardRule = DungeonRewardRule::Damage,
                .reward = GoodsType::WORLDBOSS_STONE,
                .record = TextId::BestDamage,
                .guide = Guide::WORLDBOSS_DUNGEON},
    DungeonInfo{.type = BattleType::RELIC_DUNGEON,
                .ticket = GoodsType::RELIC_DUNGEON_TICKET,
                .name = TextId::RelicDungeon,
                .picture = "Dungeon_Relic",
                .icon = "Icon_RelicDungeon",
                .goal = TextId::GoalDefeatBoss,
                .rewardRule = DungeonRewardRule::Relic,
                .reward = GoodsType::RELIC,
                .unlockStage = RelicUnlockStage,
                .clearScore = ClearScoreRelicDungeon,
                .bRewardsOnlyWins = true,
                .story = Story::RELIC_DUNGEON},
    DungeonInfo{.type = BattleType::ARENA,
                .ticket = GoodsType::ARENA_TICKET,
                .name = TextId::Arena,
                .picture = "Dungeon_Arena",
                .icon = "Icon_Arena",
                .goal = TextId::GoalArena,
                .rewardRule = DungeonRewardRule::Duel,
                .reward = GoodsType::ARENA_STONE,
                .record = TextId::Rating,
                .unlockStage = ArenaUnlockStage,
                .guide = Guide::ARENA_DUNGEON,
                .story = Story::ARENA_DUNGEON},
    DungeonInfo{.type = BattleType::TREASURE_CHAR,
                .ticket = GoodsType::TREASURE_CHAR_TICKET,
                .name = TextId::HeroTreasure,
                .picture = "Dungeon_Char",
                .icon = "Icon_Char_Dungeon",
                .goal = TextId::GoalDefeatMany,
                .rewardRule = DungeonRewardRule::Cards,
                .reward = GoodsType::CHAR,
                .record = TextId::HeroesPerClear,
                .unlockStage = TreasureCharUnlockStage,
                .clearScore = StageMonsterCount,
                .bRewardsOnlyWins = true,
                .story = Story::TREASURE_CHAR_DUNGEON,
                .bStoryCountsSweeps = true},
    DungeonInfo{.type = BattleType::TREASURE_PET,
                .ticket = GoodsType::TREASURE_PET_TICKET,
                .name = TextId::PetTreasure,
                .picture = "Dungeon_Pet",
                .icon = "Icon_Pet_Dungeon",
                .goal = TextId::GoalDefeatMany,
                .rewardRule = DungeonRewardRule::Cards,
                .reward = GoodsType::PET,
                .record = TextId::PetsPerClear,
                .unlockStage = PetUnlockStage,
                .clearScore = ClearScoreAdventure,
                .bRewardsOnlyWins = true,
                .story = Story::TREASURE_PET_DUNGEON,
                .bStoryCountsSweeps = true},
    DungeonInfo{.type = BattleType::TOTEM_DUNGEON,
                .ticket = GoodsType::TOTEM_DUNGEON_TICKET,
                .name = TextId::TotemDungeon,
                .picture = "Dungeon_Totem",
                .icon = "Icon_TotemDungeon",
                .goal = TextId::GoalDefeatBoss,
                .rewardRule = DungeonRewardRule::Stage,
                .reward = GoodsType::TOTEM,
                .record = TextId::Totem,
                .unlockStage = TotemUnlockStage,
                .clearScore = ClearScoreTotemDungeon,
                .bRewardsOnlyWins = true,
                .story = Story::TOTEM_DUNGEON},
    DungeonInfo{.type = BattleType::BREAKTHROUGH_DUNGEON,
                .ticket = GoodsType::BREAKTHROUGH_TICKET,
                .name = TextId::BreakthroughDungeon,
                .picture = "Dungeon_BreakThrough",
                .icon = "Cost_BreakThrough",
                .goal = TextId::GoalDefeatMany,
                .rewardRule = DungeonRewardRule::Kills,
                .reward = GoodsType::BREAKTHROUGH,
                .record = TextId::BestKills,
                .unlockStage = BreakThroughUnlockStage,
                .clearScore = ClearScoreGoldExpDungeon,
                .story = Story::BREAKTHROUGH_DUNGEON},
    DungeonInfo{.type = BattleType::IFRIT_DUNGEON,
                .ticket = GoodsType::IFRIT_DUNGEON_TICKET,
                .name = TextId::IfritDungeon,
                .picture = "Dungeon_Ifrit",
                .icon = "Icon_IfritDungeon",
                .goal = TextId::GoalDefeatBoss,
                .rewardRule = DungeonRewardRule::Stage,
                .reward = GoodsType::IFRIT,
                .record = TextId::IfritStone,
                .unlockStage = IfritUnlockStage,
                .clearScore = ClearScoreRelicDungeon,
                .bRewardsOnlyWins = true,
                .story = Story::IFRIT_DUNGEON},
    DungeonInfo{.type = BattleType::FIGURE_DUNGEON,
                .ticket = GoodsType::FIGURE_DUNGEON_TICKET,
                .name = TextId::FigureDungeon,
                .picture = "Dungeon_Figure",
                .icon = "Icon_FigureDungeon",
                .goal = TextId::GoalDefeatMany,
                .rewardRule = DungeonRewardRule::Cards,
                .reward = GoodsType::FIGURE,
                .record = TextId::FiguresPerClear,
                .unlockStage = FigureUnlockStage,
                .clearScore = ClearScoreFigureDungeon,
                .bRewardsOnlyWins = true,
                .story = Story::FIGURE_DUNGEON},
    DungeonInfo{.type = BattleType::ARENA_GLOBAL,
                .ticket = GoodsType::ARENA_GLOBAL_TICKET,
                .name = TextId::GlobalArena,
                .picture = "Dungeon_ArenaGlobal",
                .icon = "Icon_Arena_Global",
                .goal = TextId::GoalArena,
                .rewardRule = DungeonRewardRule::Duel,
                .reward = GoodsType::ARENA_GLOBAL_STONE,
                .record = TextId::Rating,
                .unlockStage = ArenaGlobalUnlockStage,
                .story = Story::ARENA_GLOBAL_DUNGEON},
};

// Checks the required fields at compile time: a missing one would only show on that dungeon's screen.
constexpr bool AreComplete()
{
    // Not covered here are type, unlockStage, guide and story: a row that omits one of the last
    // three still compiles, with the default. Nor is a type used by two rows noticed.
    return std::ranges::all_of(Dungeons, [](const DungeonInfo& dungeon) {
        // TextId() is the value 0, so a text with that number would count as missing. Only the
        // rule Relic may go without a record label. The last comparison works both ways: a dungeon
        // with stages needs a clear score above 0, and one without must not have any. The world
        // boss has the rule Damage, so HasStages() is false, its score is 0, and false == false
        // passes; the gold dungeon without its score would give false == true and fail.
        return dungeon.ticket != GoodsType::NONE && dungeon.name != TextId() && !dungeon.picture.empty() &&
               !dungeon.icon.empty() && dungeon.goal != TextId() && dungeon.rewardRule != DungeonRewardRule::None &&
               dungeon.reward != GoodsType::NONE &&
               (dungeon.record != TextId() || dungeon.rewardRule == DungeonRewardRule::Relic) &&
               (dungeon.clearScore > 0) == dungeon.HasStages();
    });
}
// The message is the same for every row and field, so a failure doesn't tell which one is
// incomplete.
static_assert(AreComplete(), "a dungeon lacks its ticket, name, pictures, goal, reward, record or clear score");

} // namespace

std::span<const DungeonInfo> GetDungeonInfos()
{
    // The span refers to the table itself without copying it, in the order of the rows, not of the
    // unlock stages.
    return Dungeons;
}

// Searches the rows from the top, so the first match counts. A battle type without a row gives
// nullptr, which callers have to check before they read a field.
const DungeonInfo* FindDungeonInfo(BattleType type)
{
    const auto found = std::ranges::find(Dungeons, type, &DungeonInfo::type);
    return found != Dungeons.end() ? &*found : nullptr;
}

// The list is built on the first call and shared by all later ones; C++ guarantees that concurrent
// first calls build it just once. It holds every dungeon of the table, whatever stage the player
// has reached, so callers do their own check for locked ones.
const std::vector<BattleType>& GetListedDungeons()
{
    static const std::vector<BattleType> listed = [] {
        // A multimap sorts by stage and keeps entries with equal keys in the order of insertion.
        // The gold, experience and world boss dungeons all have stage 0 and so stay in table
        // order; a plain map would keep the first of them and drop the other two.
        std::multimap<int, BattleType> byStage;
        for (const DungeonInfo& dungeon : Dungeons)
            byStage.emplace(dungeon.unlockStage, dungeon.type);
        std::vector<BattleType> types;
        // The stage has done its work as the sort key; only the types go into the result.
        for (const auto& [stage, type] : byStage)
            types.push_back(type);
        return types;
    }();
    return listed;
}

} // namespace lantern
