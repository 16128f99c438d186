#include "battle/EnemyStats.h"

#include "core/constants/Battle.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <limits>

namespace lantern {

namespace {
using enum BattleType;

constexpr EnumArray<BossVariant, StageBossInfo> StageBosses{{
    {},
    {BossVariant::FLUE, 1999, 41101, 7, 2, 1.3f, 0.18, 0.28},
    {BossVariant::CHANDEL, 3999, 41102, 1, 0, 2, 0.8, 0.8},
    {BossVariant::TALLOW, 7999, 41103, 1, 0, 2, 0.41, 0.85},
    {BossVariant::TOLL, 5999, 41104, 3, 0.7f, 1.5f, 0.4, 0.6},
    {BossVariant::IMAGO, 9999, 41105, 1, 0, 2, 0.51, 0.9},
}};

// Applied in this order: another one would round differently, and players compare numbers.
struct Factors
{
    double first = 1;
    double second = 1;
    double operator()(double value) const { return value * first * second; }
};

// Stat factors of a battle type, relative to a monster of the same level.
struct EnemyRow
{
    BattleType type;
    Factors attack; // and defense
    Factors hp;
    UnitKind kind = UnitKind::CHAR; // of a boss with separate factors
    bool bRecovers = false;         // has HP recovery, like a hero
};

constexpr EnemyRow Rows[] = {
    {LOBBY, {0.9}, {0.7}},
    {LOBBY_STAGE_BOSS, {9}, {40}},
    {GOLD_DUNGEON, {}, {}},
    {EXP_DUNGEON, {}, {}},
    {BREAKTHROUGH_DUNGEON, {}, {}},
    {RELIC_DUNGEON, {10, 0.9}, {40, 0.7}},
    {ADVANCEMENT, {10, 0.17}, {40, 0.17}, UnitKind::CHAR, true},
    {FIGURE_DUNGEON, {10, 0.17}, {40, 0.17}, UnitKind::CHAR, true},
    {ADVENTURE, {1.7}, {1.2}},
    {ADVENTURE, {5}, {5}, UnitKind::ADVENTURE_BOSS},
    {TOWER, {2}, {1.4}},
    {TOWER, {6}, {5.5}, UnitKind::TOWER_BOSS},
    {TOWER_CHAR, {10, 0.35}, {40, 0.6}},
    {TREASURE_CHAR, {10, 0.17}, {40, 0.09}, UnitKind::CHAR, true},
    {TREASURE_PET, {1.9}, {1.9}},
    {TOTEM_DUNGEON, {10, 0.18}, {40, 0.27}},
    {GUILD_BOSS, {10, 0.8}, {40, 0.75}},
    {DAILY_DUNGEON, {1.5}, {1.4}},
    {IFRIT_DUNGEON, {10, 0.52}, {40, 0.55}},
    {EVENT_DUNGEON, {8}, {8}},
    {BOSS_RAID, {10, 0.115}, {40, 0.14}},
};

// Opponents in duels have their own stats, and bosses that are fought for a score have fixed ones.
constexpr BattleType WithoutRow[] = {WORLDBOSS, TRAINING, TOUCH_DUNGEON, ARENA, GUILD_WAR, ARENA_GLOBAL};

constexpr bool AllHaveStats()
{
    for (int type = 0; type < ToInt(MAX); ++type)
        if (std::ranges::find(Rows, BattleType(type), &EnemyRow::type) == std::end(Rows) &&
            std::ranges::find(WithoutRow, BattleType(type)) == std::end(WithoutRow))
            return false;
    return true;
}
static_assert(AllHaveStats(), "a battle type has no stat factors for its enemies");

const EnemyRow* FindRow(BattleType type, UnitKind kind)
{
    const EnemyRow* found = nullptr;
    for (const EnemyRow& row : Rows)
        if (row.type == type && (row.kind == UnitKind::CHAR || row.kind == kind))
            found = &row; // a boss's row is after the common one
    return found;
}

// Multiplies the value at every 10th, 100th ... level, which makes enemies stronger in steps.
double GrowByLevel(double value, std::int64_t level)
{
    struct Growth
    {
        double frequency; // 1 / levels of a step
        double rate;
    };
    constexpr Growth growths[] = {{0.1, 0.15},      {0.01, 0.015},   {0.001, 0.02},  {0.0002, 0.03},   {0.0001, 0.05},
                                  {0.00005, 0.07},  {0.00002, 0.09}, {0.00001, 0.1}, {0.000005, 0.12}, {0.000002, 0.14},
                                  {0.000001, 0.16}, {5e-7, 0.16},    {2e-7, 0.16},   {1e-7, 0.16}};
    const double next = static_cast<double>(level) + 1;
    for (const Growth& growth : growths)
        value += std::trunc(next * growth.frequency) * value * growth.rate;
    return value;
}
} // namespace

const StageBossInfo& GetStageBossInfo(BossVariant variant)
{
    return StageBosses[variant];
}

const StageBossInfo& GetStageBossInfo(std::int64_t stage)
{
    for (const StageBossInfo& boss : StageBosses)
        if (stage > 10000 && stage % 10000 == boss.stage && boss.stage > 0)
            return boss;
    return StageBosses.front();
}

StatBlock MakeEnemyStats(BattleType type, const BattleStage& stage, UnitKind kind, BossVariant variant)
{
    const double level = static_cast<double>(stage.level);
    const double accuracyFactor = 1 + std::sqrt(level) * 0.01;
    StatBlock stats{};
    stats[StatType::CRI_RATE] = 25;
    stats[StatType::CRI_DMG] = 50;
    stats[StatType::HIT] = accuracyFactor * GameConstants::BaseHit;
    stats[StatType::DODGE] = accuracyFactor * GameConstants::BaseDodge;

    // Bosses that are fought for damage can't die.
    constexpr double unlimited = std::numeric_limits<double>::max();
    if (type == WORLDBOSS || type == TRAINING || type == TOUCH_DUNGEON) {
        stats[StatType::ATTACK] = 1;
        stats[StatType::DEFENSE] = type == TRAINING ? 0 : 1;
        stats[StatType::HP] = type == TOUCH_DUNGEON ? 1 : unlimited;
    }
    if (type == WORLDBOSS) {
        stats[StatType::CRI_RATE] = stats[StatType::CRI_DMG] = 0;
        stats[StatType::HIT] = 1e11;
    }
    const EnemyRow* row = FindRow(type, kind);
    if (!row)
        return stats;

    const auto weaken = [&](double value, StatType stat) { return value - value * stage.weakness[ToInt(stat)] * 0.01; };
    const StageBossInfo& boss = GetStageBossInfo(variant);
    for (const StatType stat : {StatType::ATTACK, StatType::DEFENSE})
        stats[stat] = row->attack(weaken(GrowByLevel(level * 0.15, stage.level), stat)) * boss.attackFactor;
    const double hp = GrowByLevel(level * 3, stage.level);
    stats[StatType::HP] = row->hp(weaken(hp + 30, StatType::HP)) * boss.hpFactor;
    if (row->bRecovers)
        stats[StatType::HP_RECOVER] = hp * (GameConstants::PowerFactor * row->hp.first) * row->hp.second;
    return stats;
}

} // namespace lantern
