// Checks dungeons, towers and adventures.
#include "Checker.h"
#include "core/constants/Dungeons.h"
#include "core/constants/UnlockStages.h"
#include "core/DungeonTable.h"

#include <algorithm>

namespace lantern {

namespace {

// Adventures and the tower use this directly as their unlock stage. For ticket dungeons it is a
// lower limit: an unlock stage of 0 becomes 10, while 25 stays 25.
constexpr int FirstStage = 10; // from which dungeons without an unlock stage have to be possible

// Works for any rows with GetStage(), in the order of their steps, as the first one is compared
// with the unlock stage.
template <class Rows>
void CheckStages(Checker& checker, const Rows& rows, int unlockStage, const std::string& location)
{
    std::vector<int> stages;
    for (const auto& row : rows)
        stages.push_back(row.GetStage());
    // Stops here because front() below needs at least one element.
    if (stages.empty())
        return checker.Fail(location, "it has no steps; ladders.json has the rules for them");
    checker.CheckDifficulty(stages, location);
    // The first step may be as hard as the unlock stage, but not harder: with 10, a first step of
    // stage 10 passes and 11 fails.
    if (stages.front() > unlockStage)
        checker.Fail(location, "the first step is too hard for stage {}, which unlocks it", unlockStage);
}

void CheckDungeonSteps(Checker& checker)
{
    for (const DungeonInfo& dungeon : GetDungeonInfos()) {
        // The relic dungeon has rows of its own type, which CheckDungeons goes through separately.
        if (!dungeon.HasStages() || dungeon.rewardRule == DungeonRewardRule::Relic)
            continue;
        const std::string name = fmt::format("Dungeon {}", EnumName(dungeon.type));
        const int count = checker.GetTables().GetDungeonStageCount(dungeon.type);
        std::vector<DungeonRow> rows;
        for (int step = 0; step < count; ++step)
            rows.push_back(checker.GetTables().GetDungeon(dungeon.type, step));
        CheckStages(checker, rows, std::max(dungeon.unlockStage, FirstStage), name);

        // A reward count of 0 is accepted for gold and EXP only; other goods need at least 1 in
        // each row.
        const bool hasStageReward = dungeon.reward == GoodsType::GOLD || dungeon.reward == GoodsType::EXP;
        for (const DungeonRow& row : rows) {
            const std::string location = fmt::format("{}, stage {}", name, row.GetStage());
            checker.RequireCharacter(row.GetMonster1(), location);
            checker.RequireCharacter(row.GetMonster2(), location);
            if (dungeon.rewardRule == DungeonRewardRule::Cards)
                checker.CheckRates(row.GetRates(), location);
            if (!hasStageReward && row.GetRewardCount() < 1)
                checker.Fail(location, "it has no reward");
        }
    }
}

// Towers and adventures: ids start at 0, and rewards are currencies.
template <class Rows>
void CheckTower(Checker& checker, const Rows& rows, int unlockStage, std::size_t rewardCount, const std::string& name)
{
    checker.RequireConsecutiveIds(0, rows, name);
    CheckStages(checker, rows, unlockStage, name);
    for (const auto& row : rows) {
        const std::string location = fmt::format("{} {}", name, row.GetId());
        checker.CheckRewards(row.GetRewards(), rewardCount, location, &GoodsInfo::inProfile);
        // Row types without GetBoss() skip this block at compile time, so their two monsters
        // aren't checked here either.
        if constexpr (requires { row.GetBoss(); })
            for (const int id : {row.GetMonster1(), row.GetMonster2(), row.GetBoss()})
                checker.RequireCharacter(id, location);
    }
}

} // namespace

// The groups share only the checker and can run in any order. A failure doesn't end the run, so
// one run can report several problems.
void CheckDungeons(Checker& checker)
{
    const TableManager& tables = checker.GetTables();
    CheckDungeonSteps(checker);

    CheckTower(checker, tables.GetAdventureStages(), FirstStage, 2, "Adventure");
    // The table has to fill the view slots of all chapters exactly, without a partly filled last
    // chapter.
    constexpr std::size_t Adventures = GameConstants::AdventureChapterCount * GameConstants::AdventureViewSlotCount;
    if (tables.GetAdventureStages().size() != Adventures)
        checker.Fail("Adventure", "{} stages instead of {}", tables.GetAdventureStages().size(), Adventures);
    constexpr int MapCount = 7;
    for (const AdventureStageRow& row : tables.GetAdventureStages())
        if (row.GetMap() < 1 || row.GetMap() > MapCount)
            checker.Fail(fmt::format("Adventure {}", row.GetId()), "unknown map {}", row.GetMap());

    CheckTower(checker, tables.GetTowerRows(), FirstStage, 2, "Tower");
    CheckTower(checker, tables.GetTowerCharRows(), GameConstants::TowerCharUnlockStage, 1, "TowerChar");

    const TableRows<RelicDungeonRow>& relics = tables.GetRelicDungeonRows();
    // Not a case for CheckTower: these ids start at 1, and the reward is a relic id with a count
    // instead of a reward list.
    checker.RequireConsecutiveIds(1, relics, "RelicDungeon");
    CheckStages(checker, relics, GameConstants::RelicUnlockStage, "RelicDungeon");
    for (const RelicDungeonRow& row : relics)
        if (!checker.Exists(GoodsType::RELIC, row.GetRelicId()) || row.GetRelicCount() < 1)
            checker.Fail(fmt::format("RelicDungeon {}", row.GetId()), "invalid reward: {} of relic {}",
                         row.GetRelicCount(), row.GetRelicId());
    // The other direction of the check above: that one finds steps with unknown relics, this one
    // finds relics that no step gives.
    for (const RelicRow& relic : tables.GetRelicRows(RelicType::RELIC))
        if (std::ranges::find(relics, relic.GetId(), &RelicDungeonRow::GetRelicId) == relics.end())
            checker.Fail(fmt::format("Relic {}", relic.GetId()), "no step of the relic dungeon gives it");
}

} // namespace lantern
