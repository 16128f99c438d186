// Begin and end of battles: rounds, time limits and stage bosses. The same seed always gives the same battle.
#include "battle/BattleTypeInfo.h"
#include "BattleFixture.h"
#include "tables/TableManager.h"

namespace lantern {

TEST_F(BattleTest, DeadLobbyPartyRevives)
{
    // Far more damage than the 1000 HP of Plain; the revived hero must be back at full HP, with
    // nothing of the excess left.
    GetHero().ChangeHp(-5000);
    EXPECT_TRUE(GetHero().IsDead());
    Seconds(2);
    EXPECT_EQ(GetHero().GetHp(), 1000);
    EXPECT_EQ(GetHero().GetState(), AnimState::IDLE);
}

// ARENA is decided by one round and ARENA_GLOBAL by two victories out of three, so "ww" needs no
// third round. BOSS_RAID needs three victories, and its first defeat ends it.
TEST_F(BattleTest, RoundsDecideTheMatch)
{
    struct Case
    {
        BattleType type;
        std::string rounds; // w: won, l: lost
        bool bWin;
    };
    for (const Case& test : {Case{BattleType::ARENA, "w", true}, Case{BattleType::ARENA, "l", false},
                             Case{BattleType::ARENA_GLOBAL, "wlw", true}, Case{BattleType::ARENA_GLOBAL, "ww", true},
                             Case{BattleType::ARENA_GLOBAL, "ll", false}, Case{BattleType::BOSS_RAID, "www", true},
                             Case{BattleType::BOSS_RAID, "wl", false}}) {
        result.reset();
        host.bEnemiesDisabled = false;
        host.enemies = host.party;
        battle.PrepareBattleAsync(test.type).Forget();
        for (const char round : test.rounds) {
            // Checked ahead of each round, so a match that ends too early fails here.
            EXPECT_FALSE(result) << EnumName(test.type) << " " << test.rounds;
            Seconds(3); // for the intro and the spawn
            // Wiping out one side decides the round for the other: 'w' kills the enemies, 'l' the
            // player's party.
            for (BattleUnit& unit : battle.GetTeam(round == 'w' ? TeamSide::ENEMY : TeamSide::PLAYER))
                unit.Kill(false);
            Seconds(2);
        }
        ASSERT_TRUE(result) << EnumName(test.type) << " " << test.rounds;
        EXPECT_EQ(result->outcome.bWin, test.bWin) << EnumName(test.type) << " " << test.rounds;
        // Brings the round back to 0, from which the next case has to start.
        battle.LeaveBattle();
        EXPECT_EQ(battle.GetRound(), 0);
    }
}

TEST_F(BattleTest, GivingUpEndsMatchAtOnce)
{
    battle.PrepareBattleAsync(BattleType::ARENA_GLOBAL).Forget();
    battle.EndBattle(true);
    // A second end in the same step must not replace the first: the match still counts as given
    // up.
    battle.EndBattle();
    Steps(1);
    ASSERT_TRUE(result);
    EXPECT_TRUE(result->outcome.bGiveUp);
    EXPECT_FALSE(result->outcome.bWin);
}

TEST_F(BattleTest, NextGuildBossSpawnsUntilTimeIsUp)
{
    host.bEnemiesDisabled = false;
    // Without attack the hero cannot kill a boss, so the bosses die just when the test kills them.
    host.party.front().stats[StatType::ATTACK] = 0;
    battle.PrepareBattleAsync(BattleType::GUILD_BOSS).Forget();
    Seconds(1);
    GetEnemy(0).Kill(false);
    Seconds(2);
    // The host raises the index once for each boss that follows, so 1 stands for the second boss.
    EXPECT_EQ(host.stage.index, 1);
    EXPECT_GT(battle.GetRemainTime(), 38);

    // Time runs out during the death animation of the second boss: the match ends without a third one.
    while (battle.GetRemainTime() > 0.3f)
        Steps(1);
    GetEnemy(0).Kill(false);
    Seconds(3);
    EXPECT_TRUE(result);
    EXPECT_EQ(host.stage.index, 1);
}

// The number of bosses depends on the stage: 11999 has seven, 15999 three and 13999 one. Victory
// may be reported only after the last of them has died.
TEST_F(BattleTest, StageBossIsDefeatedWhenAllBossesAreDead)
{
    struct Case
    {
        std::int64_t stage;
        int count;
    };
    host.bEnemiesDisabled = false;
    for (const Case& test : {Case{7, 1}, Case{1999, 1}, Case{11999, 7}, Case{15999, 3}, Case{13999, 1}}) {
        host.stage.level = test.stage;
        // The host appends a letter for each reported end, so a second report would show as "ww"
        // or "wl".
        host.bossEnds.clear();
        battle.ReturnToLobby();
        battle.StartStageBoss();
        Seconds(1.3);
        for (int i = 0; i < test.count; ++i) {
            EXPECT_EQ(host.bossEnds, "") << test.stage;
            GetEnemy(i).Kill(false);
            Steps(1);
        }
        EXPECT_EQ(host.bossEnds, "w") << test.stage;
        // The party's death after the victory changes nothing.
        GetHero().Kill(false);
        Seconds(1.4);
        EXPECT_EQ(host.bossEnds, "w") << test.stage;
        EXPECT_EQ(battle.GetBattleType(), BattleType::LOBBY);
        EXPECT_FALSE(GetHero().IsDead());
    }
}

TEST_F(BattleTest, StageBossCannotStartWhileEnemiesAreDisabled)
{
    // The fixture's host starts with enemies disabled, so this call has to leave the lobby as it
    // is.
    battle.StartStageBoss();
    EXPECT_EQ(battle.GetBattleType(), BattleType::LOBBY);
    host.bEnemiesDisabled = false;
    battle.StartStageBoss();
    EXPECT_EQ(battle.GetBattleType(), BattleType::LOBBY_STAGE_BOSS);
}

TEST_F(BattleTest, StageBossTimerRunsOnlyWhileBossIsAlive)
{
    host.bEnemiesDisabled = false;
    battle.SetBattleHeld(true);
    battle.StartStageBoss();
    Seconds(1);
    // One second after the start the full 20 s remain, so the clock does not run from the call.
    // The defeat 20.5 s later shows that it began within the next half second.
    EXPECT_EQ(battle.GetRemainTime(), 20);
    Seconds(20.5);
    EXPECT_EQ(host.bossEnds, "l");
}

TEST_F(BattleTest, SameSeedGivesSameBattleAtAnyFrameRate)
{
    // Loads the game's own tables, because those of the fixture know none of the heroes 40001 to
    // 40005.
    Tables().Load(LanguageType::ENG);
    host.bEnemiesDisabled = false;
    host.party.clear();
    for (int i = 0; i < 5; ++i)
        host.party.push_back({.slot = i, .charId = 40001 + i, .stats = Plain});
    // Plays 20 s with a separate manager and returns a hash of its state. Frames of 1/64 and 1/16
    // s are exact in binary, so 1280 and 320 ticks add up to the same time without rounding.
    const auto fight = [&](double frame, std::uint64_t seed, BattleObserver* observer) {
        BattleModeManager other(seed);
        other.SetHost(&host);
        other.SetObserver(observer);
        other.ReturnToLobby();
        for (int i = 0; i < std::lround(20 / frame); ++i)
            other.Tick(frame, frame);
        return other.GetStateHash();
    };
    const std::uint64_t state = fight(1.0 / 64, 1, this);
    // This run also has no observer, so the hash must depend neither on the frame rate nor on
    // being watched.
    EXPECT_EQ(fight(1.0 / 16, 1, nullptr), state);
    EXPECT_NE(fight(1.0 / 64, 2, nullptr), state);
}

TEST_F(BattleTest, EveryBattleEnds)
{
    Tables().Load(LanguageType::ENG);
    host.bEnemiesDisabled = false;
    host.stage = {.level = 10, .monster1 = 41000, .monster2 = 41001, .boss = 40401};
    host.party =
        host.enemies = {{.slot = 0, .charId = 40001, .stats = Plain}, {.slot = 5, .charId = 40003, .stats = Plain}};
    for (const BattleType type : EnumMembers<BattleType>()) {
        // Relies on the order of the enumerators: types up to LOBBY_STAGE_BOSS belong to the lobby
        // and are skipped.
        if (type <= BattleType::LOBBY_STAGE_BOSS)
            continue;
        result.reset();
        battle.PrepareBattleAsync(type).Forget();
        // Allows 130 s of battle time and stops at the first result, which OnBattleEnded stores.
        for (int second = 0; second < 130 && !result; ++second)
            Seconds(1);
        EXPECT_TRUE(result) << EnumName(type);
        battle.LeaveBattle();
    }
}

} // namespace lantern
