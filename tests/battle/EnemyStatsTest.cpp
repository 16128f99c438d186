// Stats of enemies by level and battle type.
#include "battle/EnemyStats.h"

#include <gtest/gtest.h>
#include <limits>

namespace lantern {

using enum StatType;

TEST(EnemyStats, DependOnLevelAndBattleType)
{
    struct Case
    {
        BattleType type;
        std::int64_t level;
        StatType stat;
        double value;
        // Defaults let the rows for ordinary enemies leave out kind and variant.
        UnitKind kind = UnitKind::CHAR;
        BossVariant variant = BossVariant::NONE;
    };
    // The largest finite double: the world boss's HP has to be exactly this value, not infinity.
    constexpr double endless = std::numeric_limits<double>::max();
    // Products show how a value is built: level 1 HP starts from 33 and is multiplied by 40 for a
    // lobby stage boss, 1.2 in ADVENTURE and 5 for its boss. The lobby's 23.1 is 33 * 0.7 in the
    // same way.
    const Case cases[] = {
        {BattleType::LOBBY, 1, ATTACK, 0.135},
        {BattleType::LOBBY, 1, HP, 23.1},
        {BattleType::LOBBY, 1, HIT, 101},
        {BattleType::LOBBY, 1, DODGE, 50.5},
        {BattleType::LOBBY, 1, CRI_RATE, 25},
        {BattleType::LOBBY, 100, ATTACK, 34.25625},
        {BattleType::LOBBY, 100, HP, 553.875},
        {BattleType::LOBBY, 100, HIT, 110},
        {BattleType::LOBBY_STAGE_BOSS, 1, HP, 33 * 40},
        {BattleType::LOBBY_STAGE_BOSS, 1, ATTACK, 0.15 * 9 * 0.18, UnitKind::STAGE_BOSS, BossVariant::FLUE},
        {BattleType::ADVENTURE, 1, HP, 33 * 1.2},
        {BattleType::ADVENTURE, 1, HP, 33 * 5, UnitKind::ADVENTURE_BOSS},
        {BattleType::FIGURE_DUNGEON, 1, HP_RECOVER, 3 * 4 * 0.17},
        {BattleType::TOWER, 1, HP_RECOVER, 0},
        {BattleType::WORLDBOSS, 1, HP, endless, UnitKind::WORLD_BOSS},
        {BattleType::WORLDBOSS, 1, HIT, 1e11, UnitKind::WORLD_BOSS},
        {BattleType::TRAINING, 1, DEFENSE, 0, UnitKind::TRAINING_BOSS},
        {BattleType::TOUCH_DUNGEON, 1, HP, 1},
    };
    // The comparison allows for rounding of a few units in the last place, and the message names
    // the failing row.
    for (const Case& test : cases)
        EXPECT_DOUBLE_EQ(MakeEnemyStats(test.type, {.level = test.level}, test.kind, test.variant)[test.stat],
                         test.value)
            << EnumName(test.type) << " " << test.level << " " << EnumName(test.stat);
}

TEST(EnemyStats, AreReducedByRelics)
{
    // Weakness is a reduction in per cent for attack, defense and HP, in this order: 20 turns
    // 34.25625 into 27.405, 0 changes nothing, and 50 halves 553.875.
    const StatBlock stats = MakeEnemyStats(BattleType::LOBBY, {.level = 100, .weakness = {20, 0, 50}});
    EXPECT_DOUBLE_EQ(stats[ATTACK], 34.25625 * 0.8);
    EXPECT_DOUBLE_EQ(stats[DEFENSE], 34.25625);
    EXPECT_DOUBLE_EQ(stats[HP], 553.875 * 0.5);
}

} // namespace lantern
