// Everything that is climbed step by step.
#include "Checker.h"
#include "core/constants/Dungeons.h"
#include "core/constants/UnlockStages.h"
#include "core/DungeonTable.h"

#include <algorithm>

namespace lantern {

namespace {

constexpr int FirstStage = 10; // dungeons that are always open have to be possible from here on

template <class Rows>
void NeedClimb(Checker& checker, const Rows& rows, int opensAt, const std::string& place)
{
    std::vector<int> stages;
    for (const auto& row : rows)
        stages.push_back(row.GetStage());
    checker.NeedSmoothClimb(stages, place);
    if (stages.empty() || stages.front() > opensAt)
        checker.Fail(place, "it has no step that is easy enough for stage {}, which opens it", opensAt);
}

void CheckDungeonSteps(Checker& checker)
{
    for (const DungeonInfo& dungeon : GetDungeonInfos()) {
        if (!dungeon.HasStages() || dungeon.rewardRule == DungeonRewardRule::Relic)
            continue;
        const std::string name = fmt::format("Dungeon {}", EnumName(dungeon.type));
        const int count = checker.GetTables().GetDungeonStageCount(dungeon.type);
        std::vector<DungeonRow> rows;
        for (int step = 0; step < count; ++step)
            rows.push_back(checker.GetTables().GetDungeon(dungeon.type, step));
        NeedClimb(checker, rows, std::max(dungeon.unlockStage, FirstStage), name);

        const bool paysByStage = dungeon.reward == GoodsType::GOLD || dungeon.reward == GoodsType::EXP;
        for (const DungeonRow& row : rows) {
            const std::string place = fmt::format("{}, stage {}", name, row.GetStage());
            checker.NeedFighter(row.GetMonster1(), place);
            checker.NeedFighter(row.GetMonster2(), place);
            if (dungeon.rewardRule == DungeonRewardRule::Cards)
                checker.NeedFullRates(row.GetRates(), place);
            if (!paysByStage && row.GetRewardCount() < 1)
                checker.Fail(place, "it pays nothing");
        }
    }
}

// Towers and adventures count from 0 and pay into the profile.
template <class Rows>
void CheckTower(Checker& checker, const Rows& rows, int opensAt, std::size_t rewardCount, const std::string& name)
{
    checker.NeedIdsFrom(0, rows, name);
    NeedClimb(checker, rows, opensAt, name);
    for (const auto& row : rows) {
        const std::string place = fmt::format("{} {}", name, row.GetId());
        checker.NeedRewards(row.GetRewards(), rewardCount, place, &GoodsInfo::inProfile);
        if constexpr (requires { row.GetBoss(); })
            for (const int foe : {row.GetMonster1(), row.GetMonster2(), row.GetBoss()})
                checker.NeedFighter(foe, place);
    }
}

} // namespace

void CheckDungeons(Checker& checker)
{
    const TableManager& tables = checker.GetTables();
    CheckDungeonSteps(checker);

    CheckTower(checker, tables.GetAdventureStages(), FirstStage, 2, "Adventure");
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
    checker.NeedIdsFrom(1, relics, "RelicDungeon");
    NeedClimb(checker, relics, GameConstants::RelicUnlockStage, "RelicDungeon");
    for (const RelicDungeonRow& row : relics)
        if (!checker.Exists(GoodsType::RELIC, row.GetRelicId()) || row.GetRelicCount() < 1)
            checker.Fail(fmt::format("RelicDungeon {}", row.GetId()), "it gives {} of relic {}", row.GetRelicCount(),
                         row.GetRelicId());
}

} // namespace lantern
