// Hits of skills: damage, shields, buffs, damage over time and areas of effect.
#include "BattleFixture.h"

namespace lantern {

using enum SkillEffectType;
using StatType::ATTACK, StatType::CRI_DMG, StatType::CRI_RATE, StatType::DAMAGE_MITIGATION, StatType::DAMAGE_REDUCTION,
    StatType::DAMAGE_UP, StatType::DEFENSE, StatType::DODGE, StatType::REDUCTION_RATE;

namespace {

StatBlock With(StatBlock stats, StatType stat, double value)
{
    stats[stat] = value;
    return stats;
}

} // namespace

TEST_F(BattleTest, DamageDependsOnStatsOfBothUnits)
{
    struct Case
    {
        const char* name;
        double damage;
        StatType stat;
        double value;
        bool bOfCaster = false;
        nlohmann::json other = nullptr; // another row of the skill
    };
    const Case cases[] = {
        {"plain hit: 1 is added", 101, DEFENSE, 0},
        {"defense is subtracted", 61, DEFENSE, 40},
        {"defense leaves at least 10 %", 11, DEFENSE, 1000},
        {"critical hit", 250, CRI_RATE, 1000, true},
        {"dodged hit: half the damage", 51, DODGE, 1e30},
        {"damage bonus", 121, DAMAGE_UP, 20, true},
        {"reduction up to 60", 40, DAMAGE_REDUCTION, 60},
        {"reduction above 60 applies to the remaining damage", 24, DAMAGE_REDUCTION, 100},
        {"unlimited reduction", 0, DAMAGE_REDUCTION, 1e300},
        {"mitigation", 51, DAMAGE_MITIGATION, 160},
        {"chance of half damage", 51, REDUCTION_RATE, 101},
        {"damage bonus from another row of the skill", 152, DEFENSE, 0, false, Row(ACTION_DAMAGE_UP, 50)},
        {"bonus against bosses has no effect on others", 101, DEFENSE, 0, false, Row(ACTION_DAMAGE_UP_BOSS, 50)},
    };
    for (const Case& test : cases) {
        std::vector rows{Row(ACTION_ATTACK_DAMAGE, 1)};
        if (!test.other.is_null())
            rows.push_back(test.other);
        SetSkill(rows);
        StatBlock caster = With(Plain, CRI_DMG, 150);
        BattleUnit& enemy = AddEnemy(test.bOfCaster ? Plain : With(Plain, test.stat, test.value));
        GetHero().SetStats(test.bOfCaster ? With(caster, test.stat, test.value) : caster, true);
        HitWithSkill(GetHero());
        EXPECT_EQ(1000 - enemy.GetHp(), test.damage) << test.name;
        EXPECT_EQ(GetHero().GetTotalDamage(), test.damage) << test.name;
    }
}

TEST_F(BattleTest, LastHitEffectsNeedTheLastHit)
{
    SetSkill({Row(ACTION_ATTACK_DAMAGE, 1), Row(ACTION_ATTACK_DAMAGE, 2, {{"invoketype", "LAST"}})});
    BattleUnit& enemy = AddEnemy();
    HitWithSkill(GetHero(), 1);
    EXPECT_EQ(enemy.GetHp(), 899);
    HitWithSkill(GetHero(), 2);
    EXPECT_EQ(enemy.GetHp(), 899 - 101 - 201);
}

TEST_F(BattleTest, ShieldsAbsorbDamageBeforeHp)
{
    BattleUnit& enemy = AddEnemy();
    enemy.SetShieldCount(3);
    enemy.SetShield(10);
    enemy.ChangeHp(-5);
    EXPECT_EQ(enemy.GetShieldCount(), 0);
    EXPECT_EQ(enemy.GetShield(), 8);
    enemy.ChangeHp(-28);
    EXPECT_EQ(enemy.GetShield(), 0);
    EXPECT_EQ(enemy.GetHp(), 980);
    enemy.ChangeHp(100);
    EXPECT_EQ(enemy.GetHp(), 1000);
}

TEST_F(BattleTest, ShieldCountAbsorbsWholeHits)
{
    SetSkill({Row(ACTION_ATTACK_DAMAGE, 1), Row(BUFF_SHIELD_COUNT, 2, {{"target", "my"}, {"bufftype", "buff"}})});
    BattleUnit& enemy = AddEnemy();
    HitWithSkill(enemy);
    EXPECT_EQ(enemy.GetShieldCount(), 2);
    GetHero().SetStats(Plain, true);
    HitWithSkill(GetHero());
    HitWithSkill(GetHero());
    EXPECT_EQ(enemy.GetHp(), 1000);
    EXPECT_FALSE(enemy.HasBuff(BUFF_SHIELD_COUNT));
    HitWithSkill(GetHero());
    EXPECT_EQ(enemy.GetHp(), 899);
}

TEST_F(BattleTest, BuffsChangeStats)
{
    SetSkill({Row(BUFF_ATTACK_UP, 10, {{"target", "my"}, {"bufftype", "buff"}}),
              Row(BUFF_CRI_RATE_UP, 5, {{"target", "my"}, {"bufftype", "buff"}}),
              Row(ACTION_ATTACK_DOWN, 40, {{"bufftype", "debuff"}})});
    BattleUnit& enemy = AddEnemy();
    battle.SetBattleHeld(true);
    HitWithSkill(GetHero());
    EXPECT_EQ(GetHero().GetStat(ATTACK), 109.99999977648258);
    EXPECT_EQ(GetHero().GetStat(CRI_RATE), 5);
    // Debuffs are capped at 30 per cent, and apply after buffs.
    HitWithSkill(enemy);
    EXPECT_DOUBLE_EQ(GetHero().GetStat(ATTACK), 77.00000058114529);
    // A buff of the same hero replaces the first one.
    HitWithSkill(GetHero());
    EXPECT_EQ(GetHero().GetBuffs().SumBuffValue(BUFF_ATTACK_UP), 10);
    Seconds(10.1);
    EXPECT_EQ(GetHero().GetStat(ATTACK), 100);
}

TEST_F(BattleTest, ImmuneUnitsGetNoDebuff)
{
    struct Case
    {
        SkillEffectType effect;
        UnitKind kind;
        bool bTaken;
    };
    const Case cases[] = {
        {ACTION_STUN, UnitKind::CHAR, true},
        {ACTION_STUN, UnitKind::STAGE_BOSS, true},
        {ACTION_STUN, UnitKind::RELIC_BOSS, false},
        {ACTION_STUN_NOBOSS, UnitKind::STAGE_BOSS, false},
        {ACTION_SILENCE, UnitKind::CHAR, true},
        {ACTION_SILENCE, UnitKind::STAGE_BOSS, false},
        {ACTION_DOT_DAMAGE, UnitKind::RELIC_BOSS, true},
    };
    for (const Case& test : cases) {
        SetSkill({Row(test.effect, 1, {{"bufftype", "debuff"}})});
        BattleUnit& enemy = AddEnemy(Plain, test.kind);
        texts.clear();
        HitWithSkill(GetHero());
        EXPECT_EQ(enemy.HasBuff(test.effect), test.bTaken) << EnumName(test.effect) << " on " << EnumName(test.kind);
        EXPECT_EQ(texts.size(), test.bTaken ? 0u : 1u);
    }
}

TEST_F(BattleTest, OverlappingStunsLastUntilTheLastEnds)
{
    SetSkill({Row(ACTION_STUN, 0, {{"bufftype", "debuff"}, {"bufftime", 1}}),
              Row(ACTION_STUN_NOBOSS, 0, {{"bufftype", "debuff"}, {"bufftime", 2}})});
    BattleUnit& enemy = AddEnemy();
    battle.SetBattleHeld(true);
    HitWithSkill(GetHero());
    Seconds(1.5);
    EXPECT_EQ(enemy.GetState(), AnimState::STUN);
    Seconds(1);
    EXPECT_EQ(enemy.GetState(), AnimState::IDLE);
}

TEST_F(BattleTest, DamageOverTimeTicksAtOnceAndEverySecond)
{
    SetSkill({Row(ACTION_DOT_DAMAGE, 50, {{"bufftype", "debuff"}, {"bufftime", 3}})});
    BattleUnit& enemy = AddEnemy();
    battle.SetBattleHeld(true);
    HitWithSkill(GetHero());
    Steps(1);
    EXPECT_EQ(enemy.GetHp(), 950);
    Seconds(5);
    EXPECT_EQ(enemy.GetHp(), 850);
}

TEST_F(BattleTest, DamageOverTimeCanRemoveOtherBuffs)
{
    SetSkill({Row(BUFF_SHIELD, 1, {{"target", "my"}, {"bufftype", "buff"}}),
              Row(BUFF_ATTACK_UP, 1, {{"target", "my"}, {"bufftype", "buff"}}),
              Row(ACTION_DOT_DAMAGE, 50, {{"bufftype", "debuff"}})});
    BattleUnit& enemy = AddEnemy();
    battle.SetBattleHeld(true);
    HitWithSkill(enemy);
    HitWithSkill(GetHero());
    Steps(1); // breaks the shield of 10
    EXPECT_EQ(enemy.GetHp(), 960);
    EXPECT_FALSE(enemy.HasBuff(BUFF_SHIELD));
    enemy.LoseHpFifth();
    enemy.ChangeHp(20 - enemy.GetHp());
    Seconds(1); // kills it
    EXPECT_TRUE(enemy.IsDead());
    EXPECT_TRUE(enemy.GetBuffs().GetBuffs().empty());
}

TEST_F(BattleTest, LastStandPreventsOneDeath)
{
    SetSkill({Row(PASSIVE_NO_DIE, 0, {{"target", "my"}, {"bufftype", "buff"}, {"bufftime", 2}})});
    BattleUnit& enemy = AddEnemy();
    battle.SetBattleHeld(true);
    enemy.ChangeHp(-5000);
    EXPECT_EQ(enemy.GetHp(), 1);
    enemy.ChangeHp(-5000); // protected while the buff lasts
    EXPECT_EQ(enemy.GetHp(), 1);
    Seconds(2.1);
    enemy.ChangeHp(-5000);
    EXPECT_TRUE(enemy.IsDead());

    BattleUnit& other = AddEnemy();
    other.Kill(false); // executions ignore the last stand
    EXPECT_TRUE(other.IsDead());
}

TEST_F(BattleTest, StunDoesNotInterruptSkillHits)
{
    for (const char* target : {"enemy", "enemy_range", "random_range", "enemy_random_range"}) {
        SetSkill({Row(ACTION_ATTACK_DAMAGE, 1, {{"target", target}, {"range", 99}, {"showrange", 1}})});
        BattleUnit& enemy = AddEnemy();
        battle.SetBattleHeld(true);
        GetHero().FindTarget();
        GetHero().SetState(AnimState::SKILL2);
        Seconds(0.6);
        EXPECT_EQ(enemy.GetHp(), 899) << target;
        GetHero().SetState(AnimState::STUN);
        Seconds(0.6);
        EXPECT_EQ(enemy.GetHp(), 798) << target;
        Seconds(5);
        EXPECT_EQ(enemy.GetHp(), 798) << target;
    }
}

TEST_F(BattleTest, AreasAndRaysHitAllUnitsInside)
{
    struct Case
    {
        const char* target;
        int hit; // enemies, of four at distances 1, 1.6, 2.2 and 2.8
        float range;
        float ray;
    };
    for (const Case& test :
         {Case{"enemy", 1, 0, 0}, Case{"enemy_range", 2, 0.7f, 0}, Case{"my_range", 3, 2.3f, 0},
          Case{"ray", 4, 0.1f, 5}, Case{"ray", 2, 0.1f, 1.1f}, Case{"ray4", 4, 0.1f, 5}, Case{"enemy_all", 0, 9, 9}}) {
        SetSkill({Row(ACTION_ATTACK_DAMAGE, 1,
                      {{"target", test.target}, {"range", test.range}, {"raydistance", test.ray}})});
        for (int i = 0; i < 4; ++i)
            AddEnemy();
        HitWithSkill(GetHero());
        int hit = 0;
        for (int i = 0; i < 4; ++i)
            hit += GetEnemy(i).GetHp() < 1000;
        EXPECT_EQ(hit, test.hit) << test.target;
    }
}

// Finds effects without an implementation.
TEST_F(BattleTest, EverySkillEffectChangesABattle)
{
    constexpr SkillEffectType NotUsed[] = {BUFF_SPEED_UP, BUFF_ATTACK_AP_UP, BUFF_DEFENCE_AP_UP, ACTION_ATTACK_AP_DOWN};
    constexpr StatBlock Fighter{{100, 20, 3000, 10, 30, 50, 100, 50, 20, 0, 0, 0, 0, 0}};
    const nlohmann::json variants[] = {
        {{"target", "my"}, {"bufftype", "buff"}}, {{"target", "enemy"}, {"bufftype", "debuff"}}, {{"target", "enemy"}}};
    const auto fight = [&](SkillEffectType effect, nlohmann::json columns) {
        columns["cooltime"] = 4;
        SetSkill({Row(effect, 30, columns), Row(ACTION_ATTACK_DAMAGE, 1),
                  Row(ACTION_STUN, 0, {{"bufftype", "debuff"}, {"bufftime", 1}}),
                  Row(ACTION_DOT_DAMAGE, 5, {{"bufftype", "debuff"}, {"bufftime", 3}}),
                  Row(BUFF_ATTACK_UP, 10, {{"target", "my"}, {"bufftype", "buff"}})});
        battle.GetContext().random.Seed(1);
        GetHero().SetStats(Fighter, true);
        AddEnemy(Fighter);
        AddEnemy(Fighter, UnitKind::STAGE_BOSS);
        Seconds(40);
        return battle.GetStateHash();
    };
    for (const SkillEffectType effect : EnumMembers<SkillEffectType>()) {
        const bool bChanges = std::ranges::any_of(variants, [&](const nlohmann::json& columns) {
            return fight(effect, columns) != fight(BUFF_SPEED_UP, columns);
        });
        EXPECT_EQ(bChanges, std::ranges::find(NotUsed, effect) == std::end(NotUsed))
            << EnumName(effect) << " changes " << (bChanges ? "a fight" : "nothing");
    }
}

} // namespace lantern
