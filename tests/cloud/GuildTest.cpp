// Guilds with several players: founding, joining, leaving, masters, and the war against another guild.
#include "battle/BattleRewards.h"
#include "battle/PlayerMatch.h"
#include "cloud/WorldClock.h"
#include "CloudFixture.h"
#include "core/constants/Social.h"
#include "core/GameDate.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/characters/CharacterCollection.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/GuildWarService.h"
#include "features/social/ChatData.h"
#include "tables/GameText.h"

#include <semaphore>

namespace lantern {
namespace {

using JoinResult = GuildDocuments::JoinResult;

class GuildTest : public CloudFixture
{
protected:
    GuildTest()
    {
        for (TestClient* client : {&ann, &bob, &eve}) {
            EXPECT_TRUE(client->SignIn());
            client->player.Profile().SetGoods(GoodsType::CRYSTAL, GameConstants::GuildCreateCost);
        }
    }

    static bool CreateGuild(TestClient& client, const std::string& name, GuildJoinType joinType = GuildJoinType::FREE)
    {
        return Finish(client.cloud.Guild().CreateAsync(2, name, "Hoo", joinType));
    }
    static JoinResult Join(TestClient& client, const std::string& name)
    {
        return Finish(client.cloud.Guild().JoinAsync(name));
    }
    static bool IsMember(TestClient& client) { return Finish(client.cloud.Guild().LoadAsync()); }
    static std::string Key(TestClient& client) { return client.player.GetUserServerKey(); }
    static GuildInfo& Guild(TestClient& client) { return client.player.GuildWar().GetGuild(); }
    static GuildGrade Grade(TestClient& client)
    {
        return Finish(client.cloud.Guild().LoadAsync())
                   ? client.player.GuildWar().GetMyGuildMember()->GetMemberGradeType()
                   : GuildGrade::NONE;
    }
    void SkipDays(int days)
    {
        Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + std::chrono::days(days));
        DocumentDatabase(folder.path / "world.db", MakeWorldWithoutBots()).Write([](DocumentTransaction& documents) {
            TrustClock(documents, Clock::Get().GetUtcNow());
        });
    }

    // Between the guild of ann and that of eve. Returns it as ann sees it.
    GuildWarOpponent& BeginWar()
    {
        EXPECT_TRUE(CreateGuild(ann, "Owls"));
        EXPECT_TRUE(CreateGuild(eve, "Foxes"));
        for (TestClient* client : {&ann, &eve})
            Finish(client->cloud.Guild().SaveMemberAsync());
        EXPECT_TRUE(Finish(ann.cloud.GuildWar().VisitAsync()));
        return ann.player.GuildWar().GetOpponent();
    }

    TestClient ann = MakeClient("ann");
    TestClient bob = MakeClient("bob");
    TestClient eve = MakeClient("eve");
};

TEST_F(GuildTest, CreatingGuildCostsCrystalsAndClaimsItsName)
{
    ASSERT_TRUE(CreateGuild(ann, "Owls"));
    EXPECT_EQ(ann.player.Profile().GetGoods(GoodsType::CRYSTAL), 0);
    EXPECT_EQ(Grade(ann), GuildGrade::MASTER);
    EXPECT_EQ(Guild(ann).GetGuildDesc(), "Hoo");
    EXPECT_FALSE(CreateGuild(bob, "OWLS"));
    EXPECT_EQ(bob.host.boxes, std::vector{GetText(TextId::GuildNameTaken)});
    EXPECT_EQ(bob.player.Profile().GetGoods(GoodsType::CRYSTAL), GameConstants::GuildCreateCost);

    const Document data = Read({"7Guild", "Owls"}).GetMap("GuildData");
    EXPECT_EQ(data.Get<std::int64_t>("CreateTime", 0), GameUtil::GetServerDateKey());
    EXPECT_EQ(data.Get<std::int64_t>("EmptyMemberCount", 0), 5);
    EXPECT_EQ(Read(ann.cloud.GetUserDocument()).GetMap("Guild").Get<std::string>("GuildName", ""), "Owls");
}

TEST_F(GuildTest, JoinApproveRemoveAndQuit)
{
    ASSERT_TRUE(CreateGuild(ann, "Owls"));
    EXPECT_EQ(Join(bob, "Foxes"), JoinResult::Gone);
    EXPECT_EQ(bob.player.Guild().GetGuildName(), "");
    EXPECT_EQ(Join(bob, "Owls"), JoinResult::Joined);
    EXPECT_TRUE(bob.player.Guild().IsInGuild());
    EXPECT_EQ(Guild(bob).CountJoinedMembers(), 2);

    // A request waits until the master says yes or no, or until it is taken back.
    ASSERT_TRUE(IsMember(ann));
    GuildInfo changed = Guild(ann);
    changed.SetJoinType(GuildJoinType::APPROVAL);
    EXPECT_TRUE(Finish(ann.cloud.Guild().SaveDataAsync(changed)));
    EXPECT_EQ(Join(eve, "Owls"), JoinResult::Waiting);
    EXPECT_FALSE(IsMember(eve));
    EXPECT_EQ(eve.player.Guild().GetGuildName(), "Owls");
    EXPECT_TRUE(Finish(eve.cloud.Guild().QuitAsync()));
    EXPECT_EQ(eve.player.Guild().GetQuitDate(), 0) << "the player wasn't a member";
    EXPECT_FALSE(Finish(ann.cloud.Guild().AcceptAsync(Key(eve)))) << "taken back";
    EXPECT_EQ(Join(eve, "Owls"), JoinResult::Waiting);
    EXPECT_FALSE(Finish(bob.cloud.Guild().AcceptAsync(Key(eve)))) << "not the master";
    EXPECT_TRUE(Finish(ann.cloud.Guild().AcceptAsync(Key(eve))));
    EXPECT_FALSE(Finish(eve.cloud.Guild().QuitAsync())) << "the client cancels a request that was accepted meanwhile";
    EXPECT_EQ(eve.player.Guild().GetQuitDate(), 0);
    EXPECT_TRUE(eve.player.Guild().IsInGuild());

    // A removed member is told with the next call, and a late write doesn't restore the membership.
    EXPECT_TRUE(Finish(ann.cloud.Guild().RemoveMemberAsync(Key(bob))));
    bob.host.boxes.clear();
    Finish(bob.cloud.Guild().SaveMemberAsync());
    EXPECT_EQ(bob.host.boxes, std::vector{GameUtil::Format(GetText(TextId::RemovedFromGuild), "Owls")});
    EXPECT_EQ(bob.player.Guild().GetGuildName(), "");
    EXPECT_EQ(bob.player.Guild().GetQuitDate(), GameUtil::GetServerDateKey());
    EXPECT_FALSE(Read({"7Guild", "Owls"}).GetMap("GuildMember").Has(Key(bob)));

    // The guild goes with its master.
    int& rank = ann.player.GuildWar().Ranking().GetMine(GuildRankingType::LAST_WEEK).rank;
    rank = 1;
    EXPECT_TRUE(Finish(ann.cloud.Guild().QuitAsync()));
    EXPECT_EQ(rank, 0) << "it was the guild's";
    EXPECT_TRUE(Read({"7Guild", "Owls"}).IsEmpty());
    EXPECT_FALSE(IsMember(eve));
    EXPECT_TRUE(CreateGuild(bob, "owls")) << "the name is free again";
}

TEST_F(GuildTest, FullGuildAcceptsNoMembers)
{
    ASSERT_TRUE(CreateGuild(ann, "Owls"));
    TakePlaces("Owls", 4);
    EXPECT_EQ(Join(bob, "Owls"), JoinResult::Full);
    EXPECT_EQ(bob.player.Guild().GetGuildName(), "");

    // Two see one free place.
    Write({"7Guild", "Owls"}, {{"GuildMember", Document{{"other0_KOR1", DeleteField}}}});
    Task<JoinResult> first = bob.cloud.Guild().JoinAsync("Owls");
    Task<JoinResult> second = eve.cloud.Guild().JoinAsync("Owls");
    Scheduler::Get().WaitForWork();
    const JoinResult bobs = Finish(std::move(first));
    const JoinResult eves = Finish(std::move(second));
    EXPECT_EQ(std::minmax(bobs, eves), std::minmax(JoinResult::Joined, JoinResult::Full));
    EXPECT_TRUE(bob.host.errors.empty() && eve.host.errors.empty());
}

TEST_F(GuildTest, GuildSaveIncludesPendingPlayerChanges)
{
    ASSERT_TRUE(CreateGuild(ann, "Owls"));
    ann.player.Characters().GetCharacter(40101)->SetLevel(7);
    ann.cloud.ScheduleSave(SaveKind::CHAR, 1);
    Finish(ann.cloud.Guild().SaveMemberAsync());
    EXPECT_EQ(Read(ann.cloud.GetUserDocument()).GetMap("Char").GetMap("40101").Get<std::int64_t>("Level", 0), 7);
}

TEST_F(GuildTest, OtherSavesLeaveOutMembershipUntilGuildAccepts)
{
    ASSERT_TRUE(CreateGuild(ann, "Owls"));
    bob.rules->fail = [] { throw AccessDenied("not now"); };
    bob.rules->onlyWrites = true;
    bob.rules->callsUntilFault = 1;
    Task<JoinResult> join = bob.cloud.Guild().JoinAsync("Owls");
    ASSERT_TRUE(RunFramesUntil([&] { return bob.player.Guild().GetGuildName() == "Owls"; }));
    bob.player.Profile().SetGoods(GoodsType::GOLD, 50);
    Finish(bob.cloud.SaveAsync(false));
    const Document stored = Read(bob.cloud.GetUserDocument());
    EXPECT_EQ(stored.GetMap("AAUserData").Get("GOLD", 0.0), 50);
    EXPECT_EQ(stored.GetMap("Guild").Get<std::string>("GuildName", ""), "");
    EXPECT_EQ(Finish(std::move(join)), JoinResult::Gone);
}

TEST_F(GuildTest, MasterIsReplacedByDelegationOrAbsence)
{
    ASSERT_TRUE(CreateGuild(ann, "Owls"));
    Join(bob, "Owls");
    ASSERT_TRUE(IsMember(ann));
    EXPECT_TRUE(Finish(ann.cloud.Guild().DelegateAsync(Key(bob))));
    EXPECT_EQ(Grade(ann), GuildGrade::NORMAL);

    // Bob's client doesn't know yet that Bob is the master: leaving must not dissolve the guild.
    ASSERT_EQ(Guild(bob).FindMember(Key(bob))->GetMemberGradeType(), GuildGrade::NORMAL);
    EXPECT_FALSE(Finish(bob.cloud.Guild().QuitAsync()));
    EXPECT_EQ(Grade(bob), GuildGrade::MASTER);

    // A master who is absent for a week is replaced by the first member who visits.
    SkipDays(6);
    EXPECT_TRUE(Finish(ann.cloud.Guild().VisitAsync()));
    EXPECT_EQ(Grade(bob), GuildGrade::MASTER);
    SkipDays(2);
    EXPECT_TRUE(Finish(ann.cloud.Guild().VisitAsync()));
    EXPECT_EQ(Grade(ann), GuildGrade::MASTER);
    EXPECT_EQ(Grade(bob), GuildGrade::NORMAL);
    EXPECT_TRUE(ann.host.errors.empty() && bob.host.errors.empty());
}

TEST_F(GuildTest, MemberRatingsRaiseGuildLevel)
{
    ASSERT_TRUE(CreateGuild(ann, "Owls"));
    Join(bob, "Owls");
    ASSERT_TRUE(IsMember(ann));
    ann.player.GuildWar().AddRating(10500);
    bob.player.GuildWar().AddRating(700); // at the same time as Ann
    Finish(ann.cloud.Guild().SaveMemberAsync());
    Finish(bob.cloud.Guild().SaveMemberAsync());
    Finish(bob.cloud.Guild().SaveMemberAsync()); // it counts once
    ASSERT_TRUE(IsMember(ann));
    EXPECT_EQ(Guild(ann).GetLevel(), 2);
    EXPECT_EQ(Guild(ann).GetExp(), 1200);
    EXPECT_EQ(Guild(ann).GetRatingThisWeek(), 11200);
    EXPECT_EQ(Read({"7Guild", "Owls"}).GetMap("GuildData").Get<std::int64_t>("EmptyMemberCount", 0), 4) << "of six";
}

// The client still has the guild as it was in the week that has ended.
TEST_F(GuildTest, NewWeekBeginsWithoutRating)
{
    ASSERT_TRUE(CreateGuild(ann, "Owls"));
    ann.player.GuildWar().AddRating(500);
    Finish(ann.cloud.Guild().SaveMemberAsync());
    SkipDays(7);
    Finish(ann.cloud.Guild().SaveMemberAsync());
    ASSERT_TRUE(IsMember(ann));
    EXPECT_EQ(ann.player.GuildWar().GetMyGuildMember()->GetRatingThisWeek(), 0);
    EXPECT_EQ(ann.player.GuildWar().GetMyGuildMember()->GetRatingLastWeek(), 500);
}

TEST_F(GuildTest, GuildsAreListedByFreePlacesAndFoundByName)
{
    ASSERT_TRUE(CreateGuild(ann, "Owls", GuildJoinType::APPROVAL));
    ASSERT_TRUE(CreateGuild(bob, "Foxes"));
    const auto list = [&] {
        std::vector<std::string> names;
        for (const GuildInfo& guild : Finish(eve.cloud.Guild().LoadJoinListAsync()))
            names.push_back(guild.GetGuildName());
        return names;
    };
    EXPECT_EQ(list().size(), 2u);
    Join(eve, "Owls");
    EXPECT_EQ(list(), (std::vector<std::string>{"Owls", "Foxes"})) << "the one that was asked comes first";
    EXPECT_EQ(Finish(eve.cloud.Guild().SearchByNameAsync("FOXES"))->size(), 1u);
    EXPECT_EQ(Finish(eve.cloud.Guild().SearchByNameAsync("owls"))->size(), 0u) << "the own guild isn't listed";
    EXPECT_FALSE(Finish(eve.cloud.Guild().SearchByNameAsync("Fox")));
}

TEST_F(GuildTest, AllMembersFightSameGuild)
{
    ASSERT_TRUE(CreateGuild(ann, "Owls"));
    Join(bob, "Owls");
    ASSERT_TRUE(CreateGuild(eve, "Foxes"));
    for (TestClient* client : {&ann, &eve})
        Finish(client->cloud.Guild().SaveMemberAsync()); // gives the guild a rating

    EXPECT_TRUE(Finish(ann.cloud.GuildWar().VisitAsync()));
    EXPECT_TRUE(Finish(bob.cloud.GuildWar().VisitAsync()));
    GuildWarOpponent& war = ann.player.GuildWar().GetOpponent();
    EXPECT_EQ(war.GetGuildName(), "Foxes");
    EXPECT_EQ(war.GetMembers().size(), 10u);

    // An attack, as a battle makes it.
    const auto attack = [&](int place, int doing, bool bWin) {
        GuildWarMember target = *war.GetMemberAt(place);
        target.SetDoingBattle(doing);
        target.SetDoingBattleTime(doing ? GameUtil::GetServerTimeSeconds() : 0);
        target.SetWin(bWin);
        target.SetHp(bWin ? 0 : 100);
        war.SetTarget(target);
        Finish(ann.host.SaveGuildMemberAsync(true));
    };
    attack(0, 0, true);
    attack(1, 0, true);
    attack(8, 1, false); // and closes the game
    attack(5, 1, false);
    attack(5, 1, false);
    ASSERT_TRUE(IsMember(bob));
    GuildWarOpponent& seen = bob.player.GuildWar().GetOpponent();
    EXPECT_EQ(seen.GetMemberAt(0)->GetHp(), 0);
    EXPECT_EQ(seen.GetBonusTotal(), 1000) << "the first line is cleared";
    ASSERT_EQ(seen.GetBattleLog().size(), 1u) << "one entry for each attacker";
    EXPECT_EQ(seen.GetBattleLog().front().GetNodeIndex(), 5);
    EXPECT_EQ(seen.GetMemberAt(5)->GetDoingBattle(), 2);

    Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + std::chrono::seconds(181));
    for (const auto& [atFive, atEight] : {std::pair(1, 1), std::pair(0, 1), std::pair(0, 0)}) {
        Finish(bob.cloud.GuildWar().VisitAsync());
        ASSERT_TRUE(IsMember(ann));
        EXPECT_EQ(war.GetMemberAt(5)->GetDoingBattle(), atFive) << "each visit ends one attack";
        EXPECT_EQ(war.GetMemberAt(8)->GetDoingBattle(), atEight);
    }
    EXPECT_EQ(war.GetBattleLog().size(), 1u);
}

// Each attacker's client has the state of the war from when its battle began.
TEST_F(GuildTest, ConcurrentWarAttacksAllCount)
{
    ASSERT_TRUE(CreateGuild(ann, "Owls"));
    Join(bob, "Owls");
    ASSERT_TRUE(CreateGuild(eve, "Foxes"));
    for (TestClient* client : {&ann, &eve})
        Finish(client->cloud.Guild().SaveMemberAsync());
    for (TestClient* client : {&ann, &bob})
        EXPECT_TRUE(Finish(client->cloud.GuildWar().VisitAsync()));
    const auto end = [](TestClient& client, int place, bool bWin) {
        GuildWarMember target = *client.player.GuildWar().GetOpponent().GetMemberAt(place);
        target.SetHp(bWin ? 0 : 100);
        client.player.GuildWar().GetOpponent().SetTarget(target);
        Finish(client.host.SaveGuildMemberAsync(true));
    };
    end(ann, 0, true);
    end(bob, 1, true);
    end(bob, 0, false);
    ASSERT_TRUE(IsMember(ann));
    const GuildWarOpponent& war = ann.player.GuildWar().GetOpponent();
    EXPECT_EQ(war.GetMemberAt(0)->GetHp() + war.GetMemberAt(1)->GetHp(), 0);
    EXPECT_EQ(war.GetMemberAt(0)->GetDoingBattle(), 0);
    EXPECT_EQ(war.GetBonusTotal(), 1000);

    // An incomplete place is skipped, and the others stay.
    const std::string today = std::to_string(GameUtil::GetServerDateKey());
    Write({"7Guild", "Owls"},
          {{"GuildWar1",
            Document{{today, Document{{"GuildWarMember", Document{{"4", Document{{"NickName", DeleteField}}}}}}}}}});
    ASSERT_TRUE(IsMember(ann));
    EXPECT_EQ(war.GetMemberAt(4), nullptr);
    EXPECT_TRUE(war.HasMemberAt(5));

    // Midnight: the next day's war is another one.
    SkipDays(1);
    end(bob, 2, true);
    EXPECT_FALSE(Read({"7Guild", "Owls"}).GetMap("GuildWar1").Has(std::to_string(GameUtil::GetServerDateKey())));
}

TEST_F(GuildTest, WarVictoryDuringOutageIsPaid)
{
    GuildWarOpponent& war = BeginWar();
    war.SetTarget(*war.GetMemberAt(0));
    PlayerMatch match(ann.player);
    Finish(match.BeginRoundAsync(BattleType::GUILD_WAR, 0));

    ann.rules->fail = [&] {
        ann.rules->callsUntilFault = 1; // the next one fails too
        throw StoreError("no answer");
    };
    ann.rules->callsUntilFault = 1;
    const BattleResult result = Finish(match.EndAsync({.type = BattleType::GUILD_WAR, .bWin = true}, 0));
    ann.rules->callsUntilFault = 0;
    EXPECT_GT(result.reward, 0);
    EXPECT_EQ(ann.player.Profile().GetGoods(GoodsType::GUILD_COIN), result.reward);

    ASSERT_TRUE(IsMember(ann));
    EXPECT_EQ(ann.player.GuildWar().GetMyGuildMember()->GetRatingThisWeek(), result.reward) << "owed to the guild";
    constexpr double Later = 1000;
    Scheduler::Get().Tick(0, Later);
    EXPECT_TRUE(RunFramesUntil([&] {
        const Document day =
            Read({"7Guild", "Owls"}).GetMap("GuildWar1").GetMap(std::to_string(war.GetTarget().GetDay()));
        const std::string place = std::to_string(war.GetTarget().GetNodeIndex());
        return day.GetMap("GuildWarMember").GetMap(place).Get<std::int64_t>("Hp", 1) == 0;
    })) << "the place has fallen";
}

// Defenders may change their party between two attacks.
TEST_F(GuildTest, WarAttackMeetsThePartyThatWasShown)
{
    GuildWarOpponent& war = BeginWar();
    for (const int pet : {60001, 60002}) {
        GuildWarMember defender = *war.GetMemberAt(0);
        defender.GetDeck().SetEquipPetId(pet);
        war.SetTarget(defender);
        PlayerMatch match(ann.player);
        Finish(match.BeginRoundAsync(BattleType::GUILD_WAR, 0)); // loads the war again
        EXPECT_EQ(war.GetTarget().GetDeck().GetEquipPetId(), pet);
        Finish(match.EndAsync({.type = BattleType::GUILD_WAR}, 0));
    }
}

TEST_F(GuildTest, WarMatchOverMidnightLeavesTheNewTicket)
{
    GuildWarOpponent& war = BeginWar();
    war.SetTarget(*war.GetMemberAt(0));
    PlayerProfile& profile = ann.player.Profile();
    for (const int midnights : {1, 0}) {
        PlayerMatch match(ann.player);
        Finish(match.BeginRoundAsync(BattleType::GUILD_WAR, 0));
        SkipDays(midnights);
        profile.Tick();
        Finish(match.EndAsync({.type = BattleType::GUILD_WAR, .bWin = true}, 0));
        EXPECT_EQ(profile.GetGoods(GoodsType::GUILD_DUNGEON_WAR_TICKET), midnights);
    }
}

// The guild is loaded first, which may take until the next day, and even the next week.
TEST_F(GuildTest, QuickClearOverMidnightLeavesTheNewTicketAndWeek)
{
    ASSERT_TRUE(CreateGuild(ann, "Owls"));
    SkipDays(2); // to Sunday
    PlayerProfile& profile = ann.player.Profile();
    for (const int midnights : {1, 0}) {
        profile.Tick();
        Task<bool> sweep = GrantGuildDungeonRewardAsync(ann.player, 500, 1);
        SkipDays(midnights);
        profile.Tick();
        EXPECT_TRUE(Finish(std::move(sweep)));
        EXPECT_EQ(profile.GetGoods(GoodsType::GUILD_DUNGEON_TICKET), midnights);
        EXPECT_EQ(ann.player.GuildWar().GetMyGuildMember()->GetRatingThisWeek(), midnights == 0 ? 500 : 0);
    }
}

// The overlay closes during the outage, and the result appears after it.
TEST_F(GuildTest, GuildChangesCompleteAfterOutage)
{
    struct Step
    {
        const char* name;
        TestClient& client;
        std::function<Task<bool>()> begin;
    };
    const auto join = [](TestClient* client) -> Task<bool> {
        co_return co_await client->cloud.Guild().JoinAsync("Owls") == JoinResult::Joined;
    };
    for (const Step& step :
         {Step{"founding", ann, [&] { return ann.cloud.Guild().CreateAsync(2, "Owls", "Hoo", GuildJoinType::FREE); }},
          {"joining", bob, [&] { return join(&bob); }},
          {"a new name", bob, [&] { return bob.cloud.SetNickNameAsync("Robert", 0); }},
          {"leaving", bob, [&] { return bob.cloud.Guild().QuitAsync(); }}}) {
        SCOPED_TRACE(step.name);
        std::binary_semaphore silence(0);
        std::atomic<bool> isSilent = false;
        FaultyRules& rules = *step.client.rules;
        rules.fail = [&] {
            isSilent = true;
            silence.acquire();
        };
        rules.onlyWrites = true;
        rules.callsUntilFault = 1;
        Task<bool> task = step.begin();
        EXPECT_TRUE(RunFramesUntil([&] { return isSilent.load(); }));
        step.client.cloud.Requests().HandleTimeout();
        EXPECT_EQ(step.client.host.blockCount, 0);
        EXPECT_FALSE(task.IsDone());
        silence.release();
        EXPECT_TRUE(Finish(std::move(task)));
    }
    EXPECT_TRUE(IsMember(ann));
    EXPECT_FALSE(IsMember(bob));
    EXPECT_EQ(bob.player.Profile().GetNickName(), "Robert");
}

TEST_F(GuildTest, DeletingPlayerRemovesGuildEntryAndTeams)
{
    ASSERT_TRUE(CreateGuild(ann, "Owls"));
    Join(bob, "Owls");
    Finish(ann.cloud.Arena().SaveAsync(BattleType::ARENA));
    const std::string id = ann.player.Profile().GetUserId();
    ann.cloud.ScheduleSave(SaveKind::CHAR, 0);
    Finish(ann.cloud.DeleteUserAsync());
    ann.cloud.Tick();
    EXPECT_FALSE(IsMember(bob));
    EXPECT_TRUE(Read({"4Arena", id}).IsEmpty());
    EXPECT_TRUE(Read({"2User", id}).IsEmpty()) << "a late save must not restore parts of a deleted player";
    ASSERT_TRUE(ann.SignIn());
    EXPECT_EQ(ann.host.opened.back(), PopupId::UIPopupPrologue);
}

// --- chat ---

class ChatTest : public GuildTest
{
protected:
    static std::string GetNewest(TestClient& client, ChatChannelType channel)
    {
        return client.player.Chat().GetChannel(channel).back().text;
    }
};

TEST_F(ChatTest, PlayersReceiveOnlyTheirChannels)
{
    const auto say = [](TestClient& client, ChatChannelType channel, const char* text) {
        Finish(client.cloud.Chat().SendAsync(channel, text));
    };
    ASSERT_TRUE(CreateGuild(ann, "Owls"));
    say(ann, ChatChannelType::GUILD, "Who joins?");
    Join(bob, "Owls");
    EXPECT_TRUE(RunFramesUntil([&] { return GetNewest(bob, ChatChannelType::GUILD) == "Who joins?"; }));
    for (TestClient* client : {&ann, &bob, &eve})
        client->cloud.Chat().Subscribe(ChatChannelType::WORLD);
    say(ann, ChatChannelType::WORLD, "Good evening!");
    EXPECT_TRUE(RunFramesUntil([&] { return GetNewest(eve, ChatChannelType::WORLD) == "Good evening!"; }));
    EXPECT_TRUE(RunFramesUntil([&] { return GetNewest(ann, ChatChannelType::WORLD) == "Good evening!"; }));
    say(bob, ChatChannelType::GUILD, "Hoo?");
    EXPECT_TRUE(RunFramesUntil([&] { return GetNewest(ann, ChatChannelType::GUILD) == "Hoo?"; }));
    say(eve, ChatChannelType::GUILD, "Let me in!");
    EXPECT_FALSE(eve.cloud.Chat().IsSubscribed(ChatChannelType::GUILD));

    Finish(bob.cloud.Guild().QuitAsync());
    EXPECT_EQ(GetNewest(bob, ChatChannelType::GUILD), "") << "what a guild says stays there";
}

TEST_F(ChatTest, RemovedMemberLeavesGuildOnNextMessage)
{
    ASSERT_TRUE(CreateGuild(ann, "Owls"));
    Join(bob, "Owls");
    EXPECT_TRUE(Finish(ann.cloud.Guild().RemoveMemberAsync(Key(bob))));
    Finish(bob.cloud.Chat().SendAsync(ChatChannelType::GUILD, "Hoo?"));
    EXPECT_TRUE(bob.host.errors.empty()) << "the game must not restart for it";
    EXPECT_FALSE(bob.player.Guild().IsInGuild());
    EXPECT_FALSE(bob.cloud.Chat().IsSubscribed(ChatChannelType::GUILD));
}

// Two players without a name, one of them twice.
TEST_F(ChatTest, MessagesOfSameSecondAreAllKept)
{
    for (TestClient* client : {&ann, &bob, &bob}) {
        client->cloud.Chat().Subscribe(ChatChannelType::WORLD);
        EXPECT_TRUE(Finish(client->cloud.Chat().SendAsync(ChatChannelType::WORLD, "Good evening!")));
    }
    EXPECT_EQ(Read({"6Chat", "ENGLISH"}).Size(), 3u);
}

TEST_F(ChatTest, AcceptedMemberIsSubscribedToGuildChat)
{
    ASSERT_TRUE(CreateGuild(ann, "Owls", GuildJoinType::APPROVAL));
    Join(bob, "Owls");
    EXPECT_FALSE(bob.cloud.Chat().IsSubscribed(ChatChannelType::GUILD));
    EXPECT_TRUE(IsMember(ann)); // loads Bob's request
    EXPECT_TRUE(Finish(ann.cloud.Guild().AcceptAsync(Key(bob))));
    EXPECT_TRUE(IsMember(bob));
    EXPECT_TRUE(bob.cloud.Chat().IsSubscribed(ChatChannelType::GUILD));
}

// Otherwise players could lift a ban by deleting their account.
TEST_F(ChatTest, ChatBanSurvivesDeletion)
{
    Write(ann.cloud.GetUserDocument(), {{"ChatBlockTime", 20261231}});
    Finish(ann.cloud.DeleteUserAsync());
    ASSERT_TRUE(ann.SignIn());
    EXPECT_EQ(ann.host.opened.back(), PopupId::UIPopupPrologue);
    Finish(ann.cloud.SaveAsync());
    ann.cloud.Chat().Subscribe(ChatChannelType::WORLD);
    EXPECT_FALSE(Finish(ann.cloud.Chat().SendAsync(ChatChannelType::WORLD, "Good evening!")));
}

TEST_F(ChatTest, BannedPlayerIsToldWhenBanEnds)
{
    ann.cloud.Chat().Subscribe(ChatChannelType::WORLD);
    Write({"2User_EUR1", ann.player.Profile().GetUserId()}, {{"ChatBlockTime", 20261231}}); // while the client runs
    EXPECT_FALSE(Finish(ann.cloud.Chat().SendAsync(ChatChannelType::WORLD, "Good evening!")));
    EXPECT_EQ(ann.host.said, std::vector{GameUtil::Format(GetText(TextId::ChatBannedUntil), "2026/12/31")});
    EXPECT_TRUE(ann.host.errors.empty() && ann.player.IsLoaded());
}

TEST_F(ChatTest, OperatorsCanEndAllGames)
{
    const std::string key = std::to_string(GameUtil::GetServerTimeSeconds()) + ":GM";
    Write({"zz6Chat", "SYSTEM"}, {{key, Document{{"S", "GameEnd"}, {"P", 0}, {"L", 1}}}});
    EXPECT_TRUE(RunFramesUntil([&] { return !ann.host.boxes.empty() && !bob.host.boxes.empty(); }));
    EXPECT_FALSE(ann.player.IsLoaded());
    EXPECT_FALSE(ann.cloud.Chat().IsSubscribed(ChatChannelType::SYSTEM));
}

} // namespace
} // namespace lantern
