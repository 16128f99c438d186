#include "battle/EnemySpawner.h"

#include "battle/BattleModeManager.h"
#include "battle/BattleObserver.h"
#include "battle/BattleTeam.h"
#include "battle/BattleTypeInfo.h"
#include "battle/EnemyStats.h"
#include "core/constants/Battle.h"
#include "core/constants/Dungeons.h"
#include "core/constants/Party.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <span>

namespace lantern {

using namespace GameConstants;
using enum BattleType;

namespace {

enum class SpawnMode
{
    Refill, // again and again, on the units that are free
    Waves,  // when all of the last wave have vanished
    Once
};

// An enemy to be spawned on a unit. Filled in by the rule of the battle.
struct SpawnedUnit
{
    const int unit;
    const int wave;
    const BattleStage& stage;
    const std::span<const PartyMember> party; // of a duel
    const Vec3 middle;                        // random, from -1 to 1; the same for all units of a spawn
    Random& random;

    int charId = 0; // 0: the unit stays free
    int costumeId = 0;
    UnitKind kind = UnitKind::CHAR;
    BossVariant variant = BossVariant::NONE;
    Vec3 place;
    Vec3 forward; // zero: looks at the party
    float scale = 1;
    int slot = 0;

    void Come(int id, const Vec3& where) { charId = id, place = where; }
    void ComeAsBoss(int id, UnitKind bossKind, const Vec3& where, float bossScale)
    {
        Come(id, where);
        kind = bossKind;
        scale = bossScale;
    }
    float Any(float low, float high) const { return random.NextFloat(low, high); }
    Vec3 Around(const Vec3& center, float width, float depth) const
    {
        const float x = Any(-width, width);
        return center + Vec3{x, 0, Any(-depth, depth)};
    }
    int Either(int one, int other) const { return random.NextInt(0, 2) == 0 ? one : other; }
    int EitherMonster() const { return Either(stage.monster1, stage.monster2); }
    void LookAnywhere() // to the right, where the light falls on faces
    {
        const float angle = Any(0, 3.14159265f);
        forward = {std::sin(angle), 0, std::cos(angle)};
    }
};

// The monsters of ten stages, which come back after four hundred.
int GetStageMonster(std::int64_t stage)
{
    return stage <= 9 ? static_cast<int>(stage) + 40999 : static_cast<int>(stage / 10 % 40) + 41000;
}

int GetListMonster(int index)
{
    return index % 40 + 41000;
}

void SpawnWithBoss(SpawnedUnit& spawned, bool bBoss, UnitKind kind, const Vec3& place)
{
    if (bBoss && spawned.wave == WaveCount && spawned.unit == 0)
        spawned.ComeAsBoss(spawned.stage.boss, kind, place, BigBossScale);
    else
        spawned.Come(spawned.EitherMonster(), place);
}

// Treasure hunters come in two halves, each of one kind.
int GetHalfMonster(const SpawnedUnit& spawned)
{
    return spawned.unit < StageMonsterCount / 2 ? spawned.stage.monster1 : spawned.stage.monster2;
}

void SpawnInFormation(SpawnedUnit& spawned)
{
    if (spawned.unit >= static_cast<int>(spawned.party.size()))
        return;
    const PartyMember& member = spawned.party[spawned.unit];
    spawned.Come(member.charId, Vec3{6, 0, 0} - GetFormationPosition(member.slot));
    spawned.costumeId = member.costumeId;
    spawned.slot = member.slot;
    spawned.forward = {-1, 0, 0};
}

} // namespace

struct SpawnRule
{
    BattleType type;
    SpawnMode mode;
    float seconds; // before they come
    int first;     // units that they come on
    int end;
    int least; // of them at a time
    int most;
    void (*choose)(SpawnedUnit& spawned);
};

namespace {
constexpr SpawnRule All(BattleType type, SpawnMode mode, float seconds, int count, void (*choose)(SpawnedUnit&))
{
    return {type, mode, seconds, 0, count, count, count, choose};
}

constexpr SpawnRule Refill(BattleType type, float seconds, int least, int most, void (*choose)(SpawnedUnit&))
{
    return {type, SpawnMode::Refill, seconds, 0, StageMonsterCount, least, most, choose};
}

constexpr Vec3 Ahead{5, 0, 0};

constexpr SpawnRule Rules[] = {
    Refill(LOBBY, 1, 5, 7,
           [](SpawnedUnit& spawned) {
               const int monster = GetStageMonster(spawned.stage.level);
               spawned.Come(spawned.Either(monster, monster + 1), spawned.Around(spawned.middle * 13, 2, 2));
           }),
    All(LOBBY_STAGE_BOSS, SpawnMode::Once, 1.2f, 7,
        [](SpawnedUnit& spawned) {
            const StageBossInfo& boss = GetStageBossInfo(spawned.stage.level);
            if (spawned.unit >= boss.count)
                return;
            spawned.ComeAsBoss(boss.charId > 0 ? boss.charId : GetStageMonster(spawned.stage.level),
                               UnitKind::STAGE_BOSS, spawned.Around({}, boss.spread, boss.spread), boss.scale);
            spawned.variant = boss.variant;
        }),
    Refill(GOLD_DUNGEON, 1, 3, 3,
           [](SpawnedUnit& spawned) {
               spawned.Come(42001, spawned.Around({}, 13, 13));
               spawned.LookAnywhere();
           }),
    Refill(EXP_DUNGEON, 1, 3, 3,
           [](SpawnedUnit& spawned) {
               spawned.Come(42002, spawned.Around({}, 13, 13));
               spawned.LookAnywhere();
           }),
    Refill(BREAKTHROUGH_DUNGEON, 1, 4, 4,
           [](SpawnedUnit& spawned) {
               spawned.Come(42003, spawned.Around(spawned.middle * 11, 0.5f, 0.5f));
               spawned.LookAnywhere();
           }),
    Refill(DAILY_DUNGEON, 1.75f, 5, 5,
           [](SpawnedUnit& spawned) {
               const int monster = GetListMonster(spawned.stage.index);
               const int hero = DailyDungeonCharIds[spawned.stage.index % DailyDungeonCharIds.size()];
               const bool bHero = spawned.random.NextInt(0, 100) < 20;
               spawned.Come(bHero ? hero : spawned.Either(monster, monster + 1), spawned.Around({}, 10, 10));
           }),
    // A few that must not be touched, and the others.
    {TOUCH_DUNGEON, SpawnMode::Refill, 0.2f, 0, 6, 6, 6,
     [](SpawnedUnit& spawned) { spawned.Come(StartCharacterIds[4], spawned.Around({}, 4, 6)); }},
    {TOUCH_DUNGEON, SpawnMode::Refill, 0.2f, 6, StageMonsterCount, 5, 5,
     [](SpawnedUnit& spawned) { spawned.Come(42001, spawned.Around({}, 4, 6)); }},

    All(ADVENTURE, SpawnMode::Waves, 0.3f, StageMonsterCount,
        [](SpawnedUnit& spawned) {
            const float x = spawned.wave % 2 == 1 ? 10 : -10;
            SpawnWithBoss(spawned, spawned.stage.index % AdventureViewSlotCount == 9, UnitKind::ADVENTURE_BOSS,
                          {x, 0, spawned.Any(-10, 10)});
        }),
    All(TOWER, SpawnMode::Waves, 0.3f, TowerWaveUnitCount,
        [](SpawnedUnit& spawned) { // around the party, most of the way
            const float angle = static_cast<float>(spawned.unit);
            SpawnWithBoss(spawned, true, UnitKind::TOWER_BOSS, {6 * std::cos(angle), 0, 6 * std::sin(angle)});
        }),
    All(TREASURE_PET, SpawnMode::Waves, 0.3f, StageMonsterCount,
        [](SpawnedUnit& spawned) { // from in front, left, behind, right
            constexpr Vec3 sides[] = {{0, 0, -9}, {-9, 0, 0}, {0, 0, 9}, {9, 0, 0}};
            spawned.Come(GetHalfMonster(spawned), spawned.Around(sides[spawned.wave - 1], 2, 2));
        }),

    All(TREASURE_CHAR, SpawnMode::Once, 0.5f, StageMonsterCount,
        [](SpawnedUnit& spawned) {
            const float side = spawned.unit < StageMonsterCount / 2 ? -6.5f : 6.5f;
            spawned.Come(GetHalfMonster(spawned), spawned.Around({side, 0, 0}, 0.5f, 3));
        }),
    All(EVENT_DUNGEON, SpawnMode::Once, 0.7f, ClearScoreEventDungeon,
        [](SpawnedUnit& spawned) {
            const int hero =
                DailyDungeonCharIds[spawned.random.NextInt(0, static_cast<int>(DailyDungeonCharIds.size()))];
            const int monster =
                41000 + spawned.stage.index * spawned.random.NextInt(0, 4) + spawned.random.NextInt(0, 2);
            spawned.Come(spawned.Either(hero, monster), spawned.Around({8, 0, 0}, 1, 3));
        }),
    All(FIGURE_DUNGEON, SpawnMode::Once, 0.5f, ClearScoreFigureDungeon,
        [](SpawnedUnit& spawned) { // two in front, the others in rows behind them
            spawned.slot = spawned.unit < 2 ? spawned.unit : spawned.unit + 3;
            spawned.Come(FigureDungeonCharIds[spawned.unit], Vec3{6, 0, 0} - GetFormationPosition(spawned.slot));
        }),

    All(RELIC_DUNGEON, SpawnMode::Once, 0.5f, 1,
        [](SpawnedUnit& spawned) { spawned.ComeAsBoss(43401, UnitKind::RELIC_BOSS, Ahead, 1.5f); }),
    All(IFRIT_DUNGEON, SpawnMode::Once, 0.5f, 1,
        [](SpawnedUnit& spawned) { spawned.ComeAsBoss(43701, UnitKind::IFRIT_BOSS, Ahead, 1.5f); }),
    All(GUILD_BOSS, SpawnMode::Once, 0.2f, 1,
        [](SpawnedUnit& spawned) { spawned.ComeAsBoss(43801, UnitKind::GUILD_BOSS, Ahead, 1.5f); }),
    All(WORLDBOSS, SpawnMode::Once, 0, 1,
        [](SpawnedUnit& spawned) { spawned.ComeAsBoss(42011, UnitKind::WORLD_BOSS, Ahead, 1.5f); }),
    All(TRAINING, SpawnMode::Once, 0, 1,
        [](SpawnedUnit& spawned) { spawned.ComeAsBoss(43501, UnitKind::TRAINING_BOSS, {0, 0, -2}, 1.5f); }),
    All(TOTEM_DUNGEON, SpawnMode::Once, 0.5f, ClearScoreTotemDungeon,
        [](SpawnedUnit& spawned) {
            constexpr Vec3 places[] = {{5, 0, 0}, {8, 0, 3}, {8, 0, -3}};
            spawned.ComeAsBoss(43601 + spawned.unit, UnitKind::TOTEM_BOSS, places[spawned.unit], 1.5f);
        }),
    All(TOWER_CHAR, SpawnMode::Once, 0.5f, ClearScoreTowerChar,
        [](SpawnedUnit& spawned) {
            constexpr Vec3 places[] = {{5, 0, 0}, {7, 0, 1.5f}, {7, 0, -1.5f}};
            spawned.ComeAsBoss(spawned.stage.boss, UnitKind::TOWER_CHAR_BOSS, places[spawned.unit], 1.5f);
        }),
    All(BOSS_RAID, SpawnMode::Once, 0.9f, ClearScoreBossRaid,
        [](SpawnedUnit& spawned) {
            constexpr Vec3 places[] = {{0, 0, 0}, {0.7f, 0, 0.7f}, {0.7f, 0, -0.7f}};
            spawned.ComeAsBoss(GetListMonster(spawned.stage.index), UnitKind::BOSS_RAID, places[spawned.unit], 1.8f);
        }),

    All(ARENA, SpawnMode::Once, 0, StageMonsterCount, SpawnInFormation),
    All(ADVANCEMENT, SpawnMode::Once, 0, StageMonsterCount, SpawnInFormation),
    All(GUILD_WAR, SpawnMode::Once, 0, StageMonsterCount, SpawnInFormation),
    All(ARENA_GLOBAL, SpawnMode::Once, 0, StageMonsterCount, SpawnInFormation),
};

constexpr bool AllBattlesHaveRules()
{
    for (int type = 0; type < ToInt(MAX); ++type)
        if (std::ranges::find(Rules, BattleType(type), &SpawnRule::type) == std::end(Rules))
            return false;
    return true;
}
static_assert(AllBattlesHaveRules(), "a battle type has no spawn rule");
} // namespace

void EnemySpawner::Reset()
{
    m_timer = 0;
    m_wave = 0;
}

void EnemySpawner::Tick()
{
    BattleModeManager& battle = m_team.GetBattle();
    const BattleType type = battle.GetBattleType();
    if (battle.GetHost().AreEnemiesDisabled() || (type != LOBBY && battle.IsBattleEnding()))
        return;
    m_timer += BattleContext::StepSeconds;
    const float timer = m_timer;
    for (const SpawnRule& rule : Rules) {
        if (rule.type != type || timer <= rule.seconds)
            continue;
        if (rule.mode == SpawnMode::Once ? m_wave > 0 : rule.mode == SpawnMode::Waves && !IsWaveDue())
            return;
        if (rule.mode == SpawnMode::Refill)
            Reset();
        else
            ++m_wave;
        Spawn(rule);
    }
}

bool EnemySpawner::IsWaveDue() const
{
    return m_wave < WaveCount && m_team.AllGone();
}

void EnemySpawner::Spawn(const SpawnRule& rule)
{
    BattleModeManager& battle = m_team.GetBattle();
    Random& random = battle.GetContext().random;
    const BattleTypeInfo& info = GetBattleTypeInfo(rule.type);
    const BattleStage stage = battle.GetHost().GetStage(rule.type);
    std::vector<PartyMember> party;
    if (info.IsDuel())
        party = battle.GetHost().GetParty(TeamSide::ENEMY, rule.type, battle.GetRound());
    const float x = random.NextFloat(-1, 1);
    const Vec3 middle{x, 0, random.NextFloat(-1, 1)};

    int left = random.NextInt(rule.least, rule.most + 1);
    for (int place = rule.first; place < rule.end && left > 0; ++place) {
        BattleUnit& unit = m_team.GetUnit(place);
        if (!unit.IsDead() || unit.IsSpawned())
            continue;
        SpawnedUnit spawned{place, m_wave, stage, party, middle, random};
        rule.choose(spawned);
        if (spawned.charId <= 0)
            break;
        --left;
        unit.Init(spawned.charId, spawned.costumeId, spawned.kind, spawned.variant);
        unit.SetStats(
            info.IsDuel() ? party[place].stats : MakeEnemyStats(rule.type, stage, spawned.kind, spawned.variant), true);
        unit.SetSlot(spawned.slot);
        unit.SetScale(spawned.scale);
        unit.Spawn(spawned.place, spawned.forward);
        if (spawned.forward == Vec3{})
            unit.LookAt(m_team.GetOpponent().GetLeader().GetPosition());
        if (battle.IsOpening() && !info.IsDuel())
            unit.SetState(AnimState::WIN); // until the fight begins
        if (rule.type == WORLDBOSS)
            battle.GetObserver().OnEffect(unit, "WorldBoss_Win");
    }
    if (info.IsDuel())
        m_team.GetPet().Reset(true);
}

} // namespace lantern
