// What one hit does: damage and everything that changes it, shields, and buffs.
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

TEST_F(BattleTest, DamageFollowsTheStatsOfBothSides)
{
    struct Case
    {
        const char* what;
        double damage;
        StatType stat;
        double value;
        bool bOfCaster = false;
        nlohmann::json other = nullptr; // another row of the skill
    };
    const Case cases[] = {
        {"a plain hit adds 1", 101, DEFENSE, 0},
        {"defense is taken off", 61, DEFENSE, 40},
        {"but a tenth always gets through", 11, DEFENSE, 1000},
        {"a critical hit adds its share", 250, CRI_RATE, 1000, true},
        {"a miss halves what it was", 51, DODGE, 1e30},
        {"more damage", 121, DAMAGE_UP, 20, true},
        {"reduction up to 60", 40, DAMAGE_REDUCTION, 60},
        {"reduction beyond 60 works on the rest", 24, DAMAGE_REDUCTION, 100},
        {"reduction without end", 0, DAMAGE_REDUCTION, 1e300},
        {"mitigation", 51, DAMAGE_MITIGATION, 160},
        {"a chance to halve it", 51, REDUCTION_RATE, 101},
        {"another row of the skill adds to it", 152, DEFENSE, 0, false, Row(ACTION_DAMAGE_UP, 50)},
        {"a row for bosses does nothing to others", 101, DEFENSE, 0, false, Row(ACTION_DAMAGE_UP_BOSS, 50)},
    };
    for (const Case& test : cases) {
        std::vector rows{Row(ACTION_ATTACK_DAMAGE, 1)};
        if (!test.other.is_null())
            rows.push_back(test.other);
        SetSkill(rows);
        StatBlock caster = With(Plain, CRI_DMG, 150);
        BattleUnit& foe = AddFoe(test.bOfCaster ? Plain : With(Plain, test.stat, test.value));
        GetHero().SetStats(test.bOfCaster ? With(caster, test.stat, test.value) : caster, true);
        Strike(GetHero());
        EXPECT_EQ(1000 - foe.GetHp(), test.damage) << test.what;
        EXPECT_EQ(GetHero().GetTotalDamage(), test.damage) << test.what;
    }
}

TEST_F(BattleTest, LastRowsWorkWithTheLastHitOnly)
{
    SetSkill({Row(ACTION_ATTACK_DAMAGE, 1), Row(ACTION_ATTACK_DAMAGE, 2, {{"invoketype", "LAST"}})});
    BattleUnit& foe = AddFoe();
    Strike(GetHero(), 1);
    EXPECT_EQ(foe.GetHp(), 899);
    Strike(GetHero(), 2);
    EXPECT_EQ(foe.GetHp(), 899 - 101 - 201);
}

TEST_F(BattleTest, ShieldsAbsorbDamageBeforeHp)
{
    BattleUnit& foe = AddFoe();
    foe.SetShieldCount(3);
    foe.SetShield(10);
    foe.ChangeHp(-5);
    EXPECT_EQ(foe.GetShieldCount(), 0);
    EXPECT_EQ(foe.GetShield(), 8);
    foe.ChangeHp(-28);
    EXPECT_EQ(foe.GetShield(), 0);
    EXPECT_EQ(foe.GetHp(), 980);
    foe.ChangeHp(100);
    EXPECT_EQ(foe.GetHp(), 1000);
}

TEST_F(BattleTest, ShieldCountAbsorbsWholeHits)
{
    SetSkill({Row(ACTION_ATTACK_DAMAGE, 1), Row(BUFF_SHIELD_COUNT, 2, {{"target", "my"}, {"bufftype", "buff"}})});
    BattleUnit& foe = AddFoe();
    Strike(foe);
    EXPECT_EQ(foe.GetShieldCount(), 2);
    GetHero().SetStats(Plain, true);
    Strike(GetHero());
    Strike(GetHero());
    EXPECT_EQ(foe.GetHp(), 1000);
    EXPECT_FALSE(foe.HasBuff(BUFF_SHIELD_COUNT));
    Strike(GetHero());
    EXPECT_EQ(foe.GetHp(), 899);
}

TEST_F(BattleTest, BuffsChangeStats)
{
    SetSkill({Row(BUFF_ATTACK_UP, 10, {{"target", "my"}, {"bufftype", "buff"}}),
              Row(BUFF_CRI_RATE_UP, 5, {{"target", "my"}, {"bufftype", "buff"}}),
              Row(ACTION_ATTACK_DOWN, 40, {{"bufftype", "debuff"}})});
    BattleUnit& foe = AddFoe();
    battle.SetBattleHeld(true);
    Strike(GetHero());
    EXPECT_EQ(GetHero().GetStat(ATTACK), 109.99999977648258);
    EXPECT_EQ(GetHero().GetStat(CRI_RATE), 5);
    // No more than 30 per cent are lost, of what the buff had raised.
    Strike(foe);
    EXPECT_DOUBLE_EQ(GetHero().GetStat(ATTACK), 77.00000058114529);
    // The same hero's buff replaces the first one, another one's adds to it.
    Strike(GetHero());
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
        BattleUnit& foe = AddFoe(Plain, test.kind);
        texts.clear();
        Strike(GetHero());
        EXPECT_EQ(foe.HasBuff(test.effect), test.bTaken) << EnumName(test.effect) << " on " << EnumName(test.kind);
        EXPECT_EQ(texts.size(), test.bTaken ? 0u : 1u);
    }
}

TEST_F(BattleTest, OverlappingStunsLastUntilTheLastEnds)
{
    SetSkill({Row(ACTION_STUN, 0, {{"bufftype", "debuff"}, {"bufftime", 1}}),
              Row(ACTION_STUN_NOBOSS, 0, {{"bufftype", "debuff"}, {"bufftime", 2}})});
    BattleUnit& foe = AddFoe();
    battle.SetBattleHeld(true);
    Strike(GetHero());
    Seconds(1.5);
    EXPECT_EQ(foe.GetState(), AnimState::STUN);
    Seconds(1);
    EXPECT_EQ(foe.GetState(), AnimState::IDLE);
}

TEST_F(BattleTest, DamageOverTimeTicksAtOnceAndEverySecond)
{
    SetSkill({Row(ACTION_DOT_DAMAGE, 50, {{"bufftype", "debuff"}, {"bufftime", 3}})});
    BattleUnit& foe = AddFoe();
    battle.SetBattleHeld(true);
    Strike(GetHero());
    Steps(1);
    EXPECT_EQ(foe.GetHp(), 950);
    Seconds(5);
    EXPECT_EQ(foe.GetHp(), 850);
}

TEST_F(BattleTest, DamageOverTimeMayEndOtherBuffs)
{
    SetSkill({Row(BUFF_SHIELD, 1, {{"target", "my"}, {"bufftype", "buff"}}),
              Row(BUFF_ATTACK_UP, 1, {{"target", "my"}, {"bufftype", "buff"}}),
              Row(ACTION_DOT_DAMAGE, 50, {{"bufftype", "debuff"}})});
    BattleUnit& foe = AddFoe();
    battle.SetBattleHeld(true);
    Strike(foe);
    Strike(GetHero());
    Steps(1); // breaks the shield of 10
    EXPECT_EQ(foe.GetHp(), 960);
    EXPECT_FALSE(foe.HasBuff(BUFF_SHIELD));
    foe.LoseHpFifth();
    foe.ChangeHp(20 - foe.GetHp());
    Seconds(1); // kills it
    EXPECT_TRUE(foe.IsDead());
    EXPECT_TRUE(foe.GetBuffs().GetBuffs().empty());
}

TEST_F(BattleTest, ALastStandSavesOnce)
{
    SetSkill({Row(PASSIVE_NO_DIE, 0, {{"target", "my"}, {"bufftype", "buff"}, {"bufftime", 2}})});
    BattleUnit& foe = AddFoe();
    battle.SetBattleHeld(true);
    foe.ChangeHp(-5000);
    EXPECT_EQ(foe.GetHp(), 1);
    foe.ChangeHp(-5000); // as long as it lasts, nothing kills
    EXPECT_EQ(foe.GetHp(), 1);
    Seconds(2.1);
    foe.ChangeHp(-5000);
    EXPECT_TRUE(foe.IsDead());

    BattleUnit& other = AddFoe();
    other.Kill(false); // an execution leaves no such chance
    EXPECT_TRUE(other.IsDead());
}

TEST_F(BattleTest, AStunnedUnitStillExecutesTheHitsOfItsSkill)
{
    SetSkill({Row(ACTION_ATTACK_DAMAGE, 1)});
    BattleUnit& foe = AddFoe();
    battle.SetBattleHeld(true);
    GetHero().FindTarget();
    GetHero().SetState(AnimState::SKILL2);
    Seconds(0.6);
    EXPECT_EQ(foe.GetHp(), 899);
    GetHero().SetState(AnimState::STUN);
    Seconds(0.6);
    EXPECT_EQ(foe.GetHp(), 798);
    Seconds(5);
    EXPECT_EQ(foe.GetHp(), 798);
}

TEST_F(BattleTest, AreasAndRaysHitAllUnitsInside)
{
    struct Case
    {
        const char* target;
        int hit; // foes, of four that stand 1, 1.6, 2.2 and 2.8 in front
        float range;
        float ray;
    };
    for (const Case& test :
         {Case{"enemy", 1, 0, 0}, Case{"enemy_range", 2, 0.7f, 0}, Case{"my_range", 3, 2.3f, 0},
          Case{"ray", 4, 0.1f, 5}, Case{"ray", 2, 0.1f, 1.1f}, Case{"ray4", 4, 0.1f, 5}, Case{"enemy_all", 0, 9, 9}}) {
        SetSkill({Row(ACTION_ATTACK_DAMAGE, 1,
                      {{"target", test.target}, {"range", test.range}, {"raydistance", test.ray}})});
        for (int i = 0; i < 4; ++i)
            AddFoe();
        Strike(GetHero());
        int hit = 0;
        for (int i = 0; i < 4; ++i)
            hit += GetFoe(i).GetHp() < 1000;
        EXPECT_EQ(hit, test.hit) << test.target;
    }
}

// An effect that the battle doesn't implement would show its text and icon, and do nothing.
TEST_F(BattleTest, EveryEffectChangesAFight)
{
    constexpr SkillEffectType NotUsed[] = {BUFF_SPEED_UP, BUFF_ATTACK_AP_UP, BUFF_DEFENCE_AP_UP, ACTION_ATTACK_AP_DOWN};
    constexpr StatBlock Fighter{{100, 20, 3000, 10, 30, 50, 100, 50, 20}};
    const nlohmann::json ways[] = {
        {{"target", "my"}, {"bufftype", "buff"}}, {{"target", "enemy"}, {"bufftype", "debuff"}}, {{"target", "enemy"}}};
    const auto fight = [&](SkillEffectType effect, nlohmann::json way) {
        way["cooltime"] = 4;
        SetSkill({Row(effect, 30, way), Row(ACTION_ATTACK_DAMAGE, 1),
                  Row(ACTION_STUN, 0, {{"bufftype", "debuff"}, {"bufftime", 1}}),
                  Row(ACTION_DOT_DAMAGE, 5, {{"bufftype", "debuff"}, {"bufftime", 3}}),
                  Row(BUFF_ATTACK_UP, 10, {{"target", "my"}, {"bufftype", "buff"}})});
        battle.GetContext().random.Seed(1);
        GetHero().SetStats(Fighter, true);
        AddFoe(Fighter);
        AddFoe(Fighter, UnitKind::STAGE_BOSS);
        Seconds(40);
        return battle.GetStateHash();
    };
    for (const SkillEffectType effect : EnumMembers<SkillEffectType>()) {
        const bool bChanges = std::ranges::any_of(
            ways, [&](const nlohmann::json& way) { return fight(effect, way) != fight(BUFF_SPEED_UP, way); });
        EXPECT_EQ(bChanges, std::ranges::find(NotUsed, effect) == std::end(NotUsed))
            << EnumName(effect) << " changes " << (bChanges ? "a fight" : "nothing");
    }
}

} // namespace lantern
