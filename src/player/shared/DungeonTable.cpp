/*
 * Describes the dungeons in one constant table and hands out read-only access to it: the whole
 * table as a span, or the row of one battle type as a pointer. Both refer to static storage, so
 * they stay valid while the program runs and nobody has to free them. The lookup searches by type,
 * so it finds a new row without any change of its own.
 */
#include "player/shared/DungeonTable.h"

#include "core/constants/Battle.h"
#include "core/constants/UnlockStages.h"

#include <algorithm>
#include <array>

namespace lantern {

namespace {

using namespace GameConstants;
using Guide = GuideProgressType;
using Story = StoryProgressType;

// The player's records depend on the order of the rows, so they can't be moved freely. Fields that
// a row leaves out keep the defaults of DungeonInfo: WORLDBOSS, ARENA and ARENA_GLOBAL have a
// clear score of 0 and thus a single stage. Some rows share a constant: BREAKTHROUGH_DUNGEON uses
// ClearScoreGoldExpDungeon and IFRIT_DUNGEON uses ClearScoreRelicDungeon, so a change to either
// affects these dungeons too. Designated initializers must follow the order in which DungeonInfo
// declares its fields.
constexpr std::array Dungeons = {
    DungeonInfo{.type = BattleType::GOLD_DUNGEON,
                .ticket = GoodsType::GOLD_TICKET,
                .nameText = 413,
                .clearScore = ClearScoreGoldExpDungeon,
                .guide = Guide::GOLD_DUNGEON},
    DungeonInfo{.type = BattleType::EXP_DUNGEON,
                .ticket = GoodsType::EXP_TICKET,
                .nameText = 414,
                .clearScore = ClearScoreGoldExpDungeon,
                .guide = Guide::EXP_DUNGEON},
    DungeonInfo{.type = BattleType::WORLDBOSS,
                .ticket = GoodsType::WORLDBOSS_TICKET,
                .nameText = 302,
                .guide = Guide::WORLDBOSS_DUNGEON},
    DungeonInfo{.type = BattleType::RELIC_DUNGEON,
                .ticket = GoodsType::RELIC_DUNGEON_TICKET,
                .nameText = 728,
                .unlockStage = RelicUnlockStage,
                .clearScore = ClearScoreRelicDungeon,
                .bPaysOnlyWins = true,
                .story = Story::RELIC_DUNGEON},
    DungeonInfo{.type = BattleType::ARENA,
                .ticket = GoodsType::ARENA_TICKET,
                .nameText = 190,
                .unlockStage = ArenaUnlockStage,
                .guide = Guide::ARENA_DUNGEON,
                .story = Story::ARENA_DUNGEON},
    DungeonInfo{.type = BattleType::TREASURE_CHAR,
                .ticket = GoodsType::TREASURE_CHAR_TICKET,
                .nameText = 731,
                .unlockStage = TreasureCharUnlockStage,
                .clearScore = StageMonsterCount,
                .bPaysOnlyWins = true,
                .story = Story::TREASURE_CHAR_DUNGEON,
                .bStoryCountsSweeps = true},
    DungeonInfo{.type = BattleType::TREASURE_PET,
                .ticket = GoodsType::TREASURE_PET_TICKET,
                .nameText = 663,
                .unlockStage = PetUnlockStage,
                .clearScore = ClearScoreAdventure,
                .bPaysOnlyWins = true,
                .story = Story::TREASURE_PET_DUNGEON,
                .bStoryCountsSweeps = true},
    DungeonInfo{.type = BattleType::TOTEM_DUNGEON,
                .ticket = GoodsType::TOTEM_DUNGEON_TICKET,
                .nameText = 960,
                .unlockStage = TotemUnlockStage,
                .clearScore = ClearScoreTotemDungeon,
                .bPaysOnlyWins = true,
                .story = Story::TOTEM_DUNGEON},
    DungeonInfo{.type = BattleType::BREAKTHROUGH_DUNGEON,
                .ticket = GoodsType::BREAKTHROUGH_TICKET,
                .nameText = 1031,
                .unlockStage = BreakThroughUnlockStage,
                .clearScore = ClearScoreGoldExpDungeon,
                .story = Story::BREAKTHROUGH_DUNGEON},
    DungeonInfo{.type = BattleType::IFRIT_DUNGEON,
                .ticket = GoodsType::IFRIT_DUNGEON_TICKET,
                .nameText = 1050,
                .unlockStage = IfritUnlockStage,
                .clearScore = ClearScoreRelicDungeon,
                .bPaysOnlyWins = true,
                .story = Story::IFRIT_DUNGEON},
    DungeonInfo{.type = BattleType::FIGURE_DUNGEON,
                .ticket = GoodsType::FIGURE_DUNGEON_TICKET,
                .nameText = 1062,
                .unlockStage = FigureUnlockStage,
                .clearScore = ClearScoreFigureDungeon,
                .bPaysOnlyWins = true,
                .story = Story::FIGURE_DUNGEON},
    DungeonInfo{.type = BattleType::ARENA_GLOBAL,
                .ticket = GoodsType::ARENA_GLOBAL_TICKET,
                .nameText = 191,
                .unlockStage = ArenaGlobalUnlockStage,
                .story = Story::ARENA_GLOBAL_DUNGEON},
};

} // namespace

std::span<const DungeonInfo> GetDungeonInfos()
{
    // The span takes its length from the array, whose size is deduced from the rows, so no count
    // has to be kept up to date.
    return Dungeons;
}

// Returns null for a battle type without a row, so callers must check the result before they use
// it.
const DungeonInfo* FindDungeonInfo(BattleType type)
{
    // Compares the type of one row after another, because the position of a row follows the
    // records and not the number of its battle type.
    const auto found = std::ranges::find(Dungeons, type, &DungeonInfo::type);
    return found != Dungeons.end() ? &*found : nullptr;
}

} // namespace lantern
