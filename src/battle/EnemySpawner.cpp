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
    Refill, // endless, on free units
    Waves,  // when the last wave has despawned
    Once
};

// An enemy to spawn on a unit. SpawnRule::setUp sets the second group of members.
struct SpawnedUnit
{
    const int unit;
    const int wave;
    const BattleStage& stage;
    const std::span<const PartyMember> party; // of the opponent in a duel
    const Vec3 centre;                        // random, from -1 to 1; the same for all units of a spawn
    Random& random;

    int charId = 0; // 0: none
    int costumeId = 0;
    UnitKind kind = UnitKind::CHAR;
    BossVariant variant = BossVariant::NONE;
    Vec3 position;
    Vec3 forward; // zero: towards the party
    float scale = 1;
    int slot = 0;

    void Set(int id, const Vec3& spawnPosition) { charId = id, position = spawnPosition; }
    void SetBoss(int id, UnitKind bossKind, const Vec3& spawnPosition, float bossScale)
    {
        Set(id, spawnPosition);
        kind = bossKind;
        scale = bossScale;
    }
    Vec3 RandomPosition(const Vec3& middle, float width, float depth) const
    {
        const float x = random.NextFloat(-width, width);
        return middle + Vec3{x, 0, random.NextFloat(-depth, depth)};
    }
    int PickOne(int one, int other) const { return random.NextInt(0, 2) == 0 ? one : other; }
    int PickMonster() const { return PickOne(stage.monster1, stage.monster2); }
    void SetRandomDirection() // to the right, where the light falls on faces
    {
        const float angle = random.NextFloat(0, 3.14159265f);
        forward = {std::sin(angle), 0, std::cos(angle)};
    }
};

// Each monster belongs to ten stages. They repeat after 400.
int GetStageMonster(std::int64_t stage)
{
    return stage <= 9 ? static_cast<int>(stage) + 40999 : static_cast<int>(stage / 10 % 40) + 41000;
}

int GetMonster(int index)
{
    return index % 40 + 41000;
}

void SpawnWithBoss(SpawnedUnit& spawned, bool bBoss, UnitKind kind, const Vec3& position)
{
    if (bBoss && spawned.wave == WaveCount && spawned.unit == 0)
        spawned.SetBoss(spawned.stage.boss, kind, position, BigBossScale);
    else
        spawned.Set(spawned.PickMonster(), position);
}

// Treasure dungeons: half of the enemies is monster1, the other half monster2.
int GetHalfMonster(const SpawnedUnit& spawned)
{
    return spawned.unit < StageMonsterCount / 2 ? spawned.stage.monster1 : spawned.stage.monster2;
}

void SpawnInFormation(SpawnedUnit& spawned)
{
    if (spawned.unit >= static_cast<int>(spawned.party.size()))
        return;
    const PartyMember& member = spawned.party[spawned.unit];
    spawned.Set(member.charId, Vec3{6, 0, 0} - FormationPositions[member.slot]);
    spawned.costumeId = member.costumeId;
    spawned.slot = member.slot;
    spawned.forward = {-1, 0, 0};
}

} // namespace

struct SpawnRule
{
    BattleType type;
    SpawnMode mode;
    float seconds; // delay
    int first;     // range of units to use
    int end;
    int minCount; // of spawned enemies
    int maxCount;
    void (*setUp)(SpawnedUnit& spawned);
};

namespace {
constexpr SpawnRule All(BattleType type, SpawnMode mode, float seconds, int count, void (*setUp)(SpawnedUnit&))
{
    return {type, mode, seconds, 0, count, count, count, setUp};
}

constexpr SpawnRule Refill(BattleType type, float seconds, int minCount, int maxCount, void (*setUp)(SpawnedUnit&))
{
    return {type, SpawnMode::Refill, seconds, 0, StageMonsterCount, minCount, maxCount, setUp};
}

constexpr Vec3 BossPosition{5, 0, 0};

constexpr SpawnRule Rules[] = {
    Refill(LOBBY, 1, 5, 7,
           [](SpawnedUnit& spawned) {
               const int monster = GetStageMonster(spawned.stage.level);
               spawned.Set(spawned.PickOne(monster, monster + 1), spawned.RandomPosition(spawned.centre * 13, 2, 2));
           }),
    All(LOBBY_STAGE_BOSS, SpawnMode::Once, 1.2f, 7,
        [](SpawnedUnit& spawned) {
            const StageBossInfo& boss = GetStageBossInfo(spawned.stage.level);
            if (spawned.unit >= boss.count)
                return;
            spawned.SetBoss(boss.charId > 0 ? boss.charId : GetStageMonster(spawned.stage.level), UnitKind::STAGE_BOSS,
                            spawned.RandomPosition({}, boss.spread, boss.spread), boss.scale);
            spawned.variant = boss.variant;
        }),
    Refill(GOLD_DUNGEON, 1, 3, 3,
           [](SpawnedUnit& spawned) {
               spawned.Set(42001, spawned.RandomPosition({}, 13, 13));
               spawned.SetRandomDirection();
           }),
    Refill(EXP_DUNGEON, 1, 3, 3,
           [](SpawnedUnit& spawned) {
               spawned.Set(42002, spawned.RandomPosition({}, 13, 13));
               spawned.SetRandomDirection();
           }),
    Refill(BREAKTHROUGH_DUNGEON, 1, 4, 4,
           [](SpawnedUnit& spawned) {
               spawned.Set(42003, spawned.RandomPosition(spawned.centre * 11, 0.5f, 0.5f));
               spawned.SetRandomDirection();
           }),
    Refill(DAILY_DUNGEON, 1.75f, 5, 5,
           [](SpawnedUnit& spawned) {
               const int monster = GetMonster(spawned.stage.index);
               const int hero = DailyDungeonCharIds[spawned.stage.index % DailyDungeonCharIds.size()];
               const bool bHero = spawned.random.NextInt(0, 100) < 20;
               spawned.Set(bHero ? hero : spawned.PickOne(monster, monster + 1), spawned.RandomPosition({}, 10, 10));
           }),
    // Friends, which the player must not tap, and enemies.
    {TOUCH_DUNGEON, SpawnMode::Refill, 0.2f, 0, 6, 6, 6,
     [](SpawnedUnit& spawned) { spawned.Set(StartCharacterIds[4], spawned.RandomPosition({}, 4, 6)); }},
    {TOUCH_DUNGEON, SpawnMode::Refill, 0.2f, 6, StageMonsterCount, 5, 5,
     [](SpawnedUnit& spawned) { spawned.Set(42001, spawned.RandomPosition({}, 4, 6)); }},

    All(ADVENTURE, SpawnMode::Waves, 0.3f, StageMonsterCount,
        [](SpawnedUnit& spawned) {
            const float x = spawned.wave % 2 == 1 ? 10 : -10;
            SpawnWithBoss(spawned, spawned.stage.index % AdventureViewSlotCount == 9, UnitKind::ADVENTURE_BOSS,
                          {x, 0, spawned.random.NextFloat(-10, 10)});
        }),
    All(TOWER, SpawnMode::Waves, 0.3f, TowerWaveUnitCount,
        [](SpawnedUnit& spawned) { // in an arc around the party
            const float angle = static_cast<float>(spawned.unit);
            SpawnWithBoss(spawned, true, UnitKind::TOWER_BOSS, {6 * std::cos(angle), 0, 6 * std::sin(angle)});
        }),
    All(TREASURE_PET, SpawnMode::Waves, 0.3f, StageMonsterCount,
        [](SpawnedUnit& spawned) { // from in front, left, behind, right
            constexpr Vec3 sides[] = {{0, 0, -9}, {-9, 0, 0}, {0, 0, 9}, {9, 0, 0}};
            spawned.Set(GetHalfMonster(spawned), spawned.RandomPosition(sides[spawned.wave - 1], 2, 2));
        }),

    All(TREASURE_CHAR, SpawnMode::Once, 0.5f, StageMonsterCount,
        [](SpawnedUnit& spawned) {
            const float side = spawned.unit < StageMonsterCount / 2 ? -6.5f : 6.5f;
            spawned.Set(GetHalfMonster(spawned), spawned.RandomPosition({side, 0, 0}, 0.5f, 3));
        }),
    All(EVENT_DUNGEON, SpawnMode::Once, 0.7f, ClearScoreEventDungeon,
        [](SpawnedUnit& spawned) {
            const int hero =
                DailyDungeonCharIds[spawned.random.NextInt(0, static_cast<int>(DailyDungeonCharIds.size()))];
            const int monster =
                41000 + spawned.stage.index * spawned.random.NextInt(0, 4) + spawned.random.NextInt(0, 2);
            spawned.Set(spawned.PickOne(hero, monster), spawned.RandomPosition({8, 0, 0}, 1, 3));
        }),
    All(FIGURE_DUNGEON, SpawnMode::Once, 0.5f, ClearScoreFigureDungeon,
        [](SpawnedUnit& spawned) { // two in front, the others in rows behind them
            spawned.slot = spawned.unit < 2 ? spawned.unit : spawned.unit + 3;
            spawned.Set(FigureDungeonCharIds[spawned.unit], Vec3{6, 0, 0} - FormationPositions[spawned.slot]);
        }),

    All(RELIC_DUNGEON, SpawnMode::Once, 0.5f, 1,
        [](SpawnedUnit& spawned) { spawned.SetBoss(43401, UnitKind::RELIC_BOSS, BossPosition, 1.5f); }),
    All(IFRIT_DUNGEON, SpawnMode::Once, 0.5f, 1,
        [](SpawnedUnit& spawned) { spawned.SetBoss(43701, UnitKind::IFRIT_BOSS, BossPosition, 1.5f); }),
    All(GUILD_BOSS, SpawnMode::Once, 0.2f, 1,
        [](SpawnedUnit& spawned) { spawned.SetBoss(43801, UnitKind::GUILD_BOSS, BossPosition, 1.5f); }),
    All(WORLDBOSS, SpawnMode::Once, 0, 1,
        [](SpawnedUnit& spawned) { spawned.SetBoss(42011, UnitKind::WORLD_BOSS, BossPosition, 1.5f); }),
    All(TRAINING, SpawnMode::Once, 0, 1,
        [](SpawnedUnit& spawned) { spawned.SetBoss(43501, UnitKind::TRAINING_BOSS, {0, 0, -2}, 1.5f); }),
    All(TOTEM_DUNGEON, SpawnMode::Once, 0.5f, ClearScoreTotemDungeon,
        [](SpawnedUnit& spawned) {
            constexpr Vec3 positions[] = {{5, 0, 0}, {8, 0, 3}, {8, 0, -3}};
            spawned.SetBoss(43601 + spawned.unit, UnitKind::TOTEM_BOSS, positions[spawned.unit], 1.5f);
        }),
    All(TOWER_CHAR, SpawnMode::Once, 0.5f, ClearScoreTowerChar,
        [](SpawnedUnit& spawned) {
            constexpr Vec3 positions[] = {{5, 0, 0}, {7, 0, 1.5f}, {7, 0, -1.5f}};
            spawned.SetBoss(spawned.stage.boss, UnitKind::TOWER_CHAR_BOSS, positions[spawned.unit], 1.5f);
        }),
    All(BOSS_RAID, SpawnMode::Once, 0.9f, ClearScoreBossRaid,
        [](SpawnedUnit& spawned) {
            constexpr Vec3 positions[] = {{0, 0, 0}, {0.7f, 0, 0.7f}, {0.7f, 0, -0.7f}};
            spawned.SetBoss(GetMonster(spawned.stage.index), UnitKind::BOSS_RAID, positions[spawned.unit], 1.8f);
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
        SpawnEnemies(rule);
    }
}

bool EnemySpawner::IsWaveDue() const
{
    return m_wave < WaveCount && m_team.AllGone();
}

void EnemySpawner::SpawnEnemies(const SpawnRule& rule)
{
    BattleModeManager& battle = m_team.GetBattle();
    Random& random = battle.GetContext().random;
    const BattleTypeInfo& info = GetBattleTypeInfo(rule.type);
    const BattleStage stage = battle.GetHost().GetStage(rule.type);
    std::vector<PartyMember> party;
    if (info.IsDuel())
        party = battle.GetHost().GetParty(TeamSide::ENEMY, rule.type, battle.GetRound());
    const float x = random.NextFloat(-1, 1);
    const Vec3 centre{x, 0, random.NextFloat(-1, 1)};

    int remaining = random.NextInt(rule.minCount, rule.maxCount + 1);
    for (int index = rule.first; index < rule.end && remaining > 0; ++index) {
        BattleUnit& unit = m_team.GetUnit(index);
        if (!unit.IsDead() || unit.IsSpawned())
            continue;
        SpawnedUnit spawned{index, m_wave, stage, party, centre, random};
        rule.setUp(spawned);
        if (spawned.charId <= 0)
            break;
        --remaining;
        unit.Init(spawned.charId, spawned.costumeId, spawned.kind, spawned.variant);
        unit.SetStats(
            info.IsDuel() ? party[index].stats : MakeEnemyStats(rule.type, stage, spawned.kind, spawned.variant), true);
        unit.SetSlot(spawned.slot);
        unit.SetScale(spawned.scale);
        unit.Spawn(spawned.position, spawned.forward);
        if (spawned.forward == Vec3{})
            unit.LookAt(m_team.GetOpponent().GetLeader().GetPosition());
        if (battle.IsOpening() && !info.IsDuel())
            unit.SetState(AnimState::WIN); // until the intro ends
        if (rule.type == WORLDBOSS)
            battle.GetObserver().OnEffect(unit, "WorldBoss_Win");
    }
    if (info.IsDuel())
        m_team.GetPet().Reset(true);
}

} // namespace lantern
