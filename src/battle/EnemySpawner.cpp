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

enum class Rhythm
{
    Refill, // again and again, on the units that are free
    Waves,  // when all of the last wave have vanished
    Once
};

// Who comes on a unit, and where. Filled in by the rule of the battle.
struct Newcomer
{
    const int unit;
    const int wave;
    const BattleStage& stage;
    const std::span<const PartyMember> party; // of a duel
    const Vec3 middle;                        // one for all who come together, from -1 to 1
    Random& random;

    int charId = 0; // stays 0: nobody comes on this unit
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

void ComeWithBoss(Newcomer& who, bool bBoss, UnitKind kind, const Vec3& place)
{
    if (bBoss && who.wave == WaveCount && who.unit == 0)
        who.ComeAsBoss(who.stage.boss, kind, place, BigBossScale);
    else
        who.Come(who.EitherMonster(), place);
}

// Treasure hunters come in two halves, each of one kind.
int GetHalfMonster(const Newcomer& who)
{
    return who.unit < StageMonsterCount / 2 ? who.stage.monster1 : who.stage.monster2;
}

void ComeInFormation(Newcomer& who)
{
    if (who.unit >= static_cast<int>(who.party.size()))
        return;
    const PartyMember& member = who.party[who.unit];
    who.Come(member.charId, Vec3{6, 0, 0} - GetFormationPosition(member.slot));
    who.costumeId = member.costumeId;
    who.slot = member.slot;
    who.forward = {-1, 0, 0};
}

} // namespace

struct SpawnRule
{
    BattleType type;
    Rhythm rhythm;
    float seconds; // before they come
    int first;     // units that they come on
    int end;
    int least; // of them at a time
    int most;
    void (*choose)(Newcomer& who);
};

namespace {
constexpr SpawnRule All(BattleType type, Rhythm rhythm, float seconds, int count, void (*choose)(Newcomer&))
{
    return {type, rhythm, seconds, 0, count, count, count, choose};
}

constexpr SpawnRule Refill(BattleType type, float seconds, int least, int most, void (*choose)(Newcomer&))
{
    return {type, Rhythm::Refill, seconds, 0, StageMonsterCount, least, most, choose};
}

constexpr Vec3 Ahead{5, 0, 0};

constexpr SpawnRule Rules[] = {
    Refill(LOBBY, 1, 5, 7,
           [](Newcomer& who) {
               const int monster = GetStageMonster(who.stage.level);
               who.Come(who.Either(monster, monster + 1), who.Around(who.middle * 13, 2, 2));
           }),
    All(LOBBY_STAGE_BOSS, Rhythm::Once, 1.2f, 7,
        [](Newcomer& who) {
            const StageBossInfo& boss = GetStageBossInfo(who.stage.level);
            if (who.unit >= boss.count)
                return;
            who.ComeAsBoss(boss.charId > 0 ? boss.charId : GetStageMonster(who.stage.level), UnitKind::STAGE_BOSS,
                           who.Around({}, boss.spread, boss.spread), boss.scale);
            who.variant = boss.variant;
        }),
    Refill(GOLD_DUNGEON, 1, 3, 3,
           [](Newcomer& who) {
               who.Come(42001, who.Around({}, 13, 13));
               who.LookAnywhere();
           }),
    Refill(EXP_DUNGEON, 1, 3, 3,
           [](Newcomer& who) {
               who.Come(42002, who.Around({}, 13, 13));
               who.LookAnywhere();
           }),
    Refill(BREAKTHROUGH_DUNGEON, 1, 4, 4,
           [](Newcomer& who) {
               who.Come(42003, who.Around(who.middle * 11, 0.5f, 0.5f));
               who.LookAnywhere();
           }),
    Refill(DAILY_DUNGEON, 1.75f, 5, 5,
           [](Newcomer& who) {
               const int monster = GetListMonster(who.stage.index);
               const int hero = DailyDungeonCharIds[who.stage.index % DailyDungeonCharIds.size()];
               const bool bHero = who.random.NextInt(0, 100) < 20;
               who.Come(bHero ? hero : who.Either(monster, monster + 1), who.Around({}, 10, 10));
           }),
    // A few that must not be touched, and the others.
    {TOUCH_DUNGEON, Rhythm::Refill, 0.2f, 0, 6, 6, 6,
     [](Newcomer& who) { who.Come(StartCharacterIds[4], who.Around({}, 4, 6)); }},
    {TOUCH_DUNGEON, Rhythm::Refill, 0.2f, 6, StageMonsterCount, 5, 5,
     [](Newcomer& who) { who.Come(42001, who.Around({}, 4, 6)); }},

    All(ADVENTURE, Rhythm::Waves, 0.3f, StageMonsterCount,
        [](Newcomer& who) {
            const float x = who.wave % 2 == 1 ? 10 : -10;
            ComeWithBoss(who, who.stage.index % AdventureViewSlotCount == 9, UnitKind::ADVENTURE_BOSS,
                         {x, 0, who.Any(-10, 10)});
        }),
    All(TOWER, Rhythm::Waves, 0.3f, TowerWaveUnitCount,
        [](Newcomer& who) { // around the party, most of the way
            const float angle = static_cast<float>(who.unit);
            ComeWithBoss(who, true, UnitKind::TOWER_BOSS, {6 * std::cos(angle), 0, 6 * std::sin(angle)});
        }),
    All(TREASURE_PET, Rhythm::Waves, 0.3f, StageMonsterCount,
        [](Newcomer& who) { // from in front, left, behind, right
            constexpr Vec3 sides[] = {{0, 0, -9}, {-9, 0, 0}, {0, 0, 9}, {9, 0, 0}};
            who.Come(GetHalfMonster(who), who.Around(sides[who.wave - 1], 2, 2));
        }),

    All(TREASURE_CHAR, Rhythm::Once, 0.5f, StageMonsterCount,
        [](Newcomer& who) {
            const float side = who.unit < StageMonsterCount / 2 ? -6.5f : 6.5f;
            who.Come(GetHalfMonster(who), who.Around({side, 0, 0}, 0.5f, 3));
        }),
    All(EVENT_DUNGEON, Rhythm::Once, 0.7f, ClearScoreEventDungeon,
        [](Newcomer& who) {
            const int hero = DailyDungeonCharIds[who.random.NextInt(0, static_cast<int>(DailyDungeonCharIds.size()))];
            const int monster = 41000 + who.stage.index * who.random.NextInt(0, 4) + who.random.NextInt(0, 2);
            who.Come(who.Either(hero, monster), who.Around({8, 0, 0}, 1, 3));
        }),
    All(FIGURE_DUNGEON, Rhythm::Once, 0.5f, ClearScoreFigureDungeon,
        [](Newcomer& who) { // two in front, the others in rows behind them
            who.slot = who.unit < 2 ? who.unit : who.unit + 3;
            who.Come(FigureDungeonCharIds[who.unit], Vec3{6, 0, 0} - GetFormationPosition(who.slot));
        }),

    All(RELIC_DUNGEON, Rhythm::Once, 0.5f, 1,
        [](Newcomer& who) { who.ComeAsBoss(43401, UnitKind::RELIC_BOSS, Ahead, 1.5f); }),
    All(IFRIT_DUNGEON, Rhythm::Once, 0.5f, 1,
        [](Newcomer& who) { who.ComeAsBoss(43701, UnitKind::IFRIT_BOSS, Ahead, 1.5f); }),
    All(GUILD_BOSS, Rhythm::Once, 0.2f, 1,
        [](Newcomer& who) { who.ComeAsBoss(43801, UnitKind::GUILD_BOSS, Ahead, 1.5f); }),
    All(WORLDBOSS, Rhythm::Once, 0, 1, [](Newcomer& who) { who.ComeAsBoss(42011, UnitKind::WORLD_BOSS, Ahead, 1.5f); }),
    All(TRAINING, Rhythm::Once, 0, 1,
        [](Newcomer& who) { who.ComeAsBoss(43501, UnitKind::TRAINING_BOSS, {0, 0, -2}, 1.5f); }),
    All(TOTEM_DUNGEON, Rhythm::Once, 0.5f, ClearScoreTotemDungeon,
        [](Newcomer& who) {
            constexpr Vec3 places[] = {{5, 0, 0}, {8, 0, 3}, {8, 0, -3}};
            who.ComeAsBoss(43601 + who.unit, UnitKind::TOTEM_BOSS, places[who.unit], 1.5f);
        }),
    All(TOWER_CHAR, Rhythm::Once, 0.5f, ClearScoreTowerChar,
        [](Newcomer& who) {
            constexpr Vec3 places[] = {{5, 0, 0}, {7, 0, 1.5f}, {7, 0, -1.5f}};
            who.ComeAsBoss(who.stage.boss, UnitKind::TOWER_CHAR_BOSS, places[who.unit], 1.5f);
        }),
    All(BOSS_RAID, Rhythm::Once, 0.9f, ClearScoreBossRaid,
        [](Newcomer& who) {
            constexpr Vec3 places[] = {{0, 0, 0}, {0.7f, 0, 0.7f}, {0.7f, 0, -0.7f}};
            who.ComeAsBoss(GetListMonster(who.stage.index), UnitKind::BOSS_RAID, places[who.unit], 1.8f);
        }),

    All(ARENA, Rhythm::Once, 0, StageMonsterCount, ComeInFormation),
    All(ADVANCEMENT, Rhythm::Once, 0, StageMonsterCount, ComeInFormation),
    All(GUILD_WAR, Rhythm::Once, 0, StageMonsterCount, ComeInFormation),
    All(ARENA_GLOBAL, Rhythm::Once, 0, StageMonsterCount, ComeInFormation),
};

constexpr bool SomebodyAlwaysComes()
{
    for (int type = 0; type < ToInt(MAX); ++type)
        if (std::ranges::find(Rules, BattleType(type), &SpawnRule::type) == std::end(Rules))
            return false;
    return true;
}
static_assert(SomebodyAlwaysComes(), "a battle lacks its rule: who comes, and when");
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
    if (battle.GetHost().IsPeaceful() || (type != LOBBY && battle.IsBattleEnding()))
        return;
    m_timer += BattleContext::StepSeconds;
    const float timer = m_timer;
    for (const SpawnRule& rule : Rules) {
        if (rule.type != type || timer <= rule.seconds)
            continue;
        if (rule.rhythm == Rhythm::Once ? m_wave > 0 : rule.rhythm == Rhythm::Waves && !IsWaveDue())
            return;
        if (rule.rhythm == Rhythm::Refill)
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
        if (!unit.IsDead() || unit.IsOnField())
            continue;
        Newcomer who{place, m_wave, stage, party, middle, random};
        rule.choose(who);
        if (who.charId <= 0)
            break;
        --left;
        unit.Init(who.charId, who.costumeId, who.kind, who.variant);
        unit.SetStats(info.IsDuel() ? party[place].stats : MakeEnemyStats(rule.type, stage, who.kind, who.variant),
                      true);
        unit.SetSlot(who.slot);
        unit.SetScale(who.scale);
        unit.EnterField(who.place, who.forward);
        if (who.forward == Vec3{})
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
