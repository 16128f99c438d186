// The largest data that unmodified clients write. The access rules must accept all of it.
#include "cloud/WorldMaintenance.h"
#include "CloudFixture.h"
#include "core/GameDate.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/GuildWarService.h"
#include "features/social/ChatData.h"
#include "player/PlayerFile.h"

namespace lantern {
namespace {

std::string Repeat(std::string_view text, int times)
{
    std::string all;
    for (int i = 0; i < times; ++i)
        all += text;
    return all;
}

const std::string LongName = Repeat("\uFDFA", 12);  // the letter that takes most room when names are compared
const std::string LongText = Repeat("\uFDFA", 100); // as much as the fields of chat and guild take
constexpr std::int64_t Many = 2'000'000'000;

class LargestDataTest : public CloudFixture
{
protected:
    LargestDataTest()
    {
        for (TestClient* client : {&ann, &bob})
            EXPECT_TRUE(client->SignIn());
        EXPECT_TRUE(Finish(ann.cloud.SetNickNameAsync(LongName, 0)));
        ann.player.Profile().SetLevel(Many);
        ann.player.Profile().SetStageBest(Many);
    }
    ~LargestDataTest() override
    {
        for (TestClient* client : {&ann, &bob}) {
            EXPECT_TRUE(client->host.errors.empty());
            EXPECT_TRUE(client->host.boxes.empty());
            EXPECT_TRUE(client->player.IsLoaded());
        }
    }

    static std::vector<ArenaUserCharEntry> MakeLargestTeam()
    {
        ArenaUserCharEntry hero;
        hero.SetCharId(40003);
        for (const StatType stat : EnumMembers<StatType>())
            hero.SetStat(stat, 1.2345678901234567e+107);
        return std::vector(GameConstants::DeckSlotCount, hero);
    }

    // Ids of other players, as long as real ones.
    static std::string MakeId(int number) { return fmt::format("{:024x}", number); }

    TestClient ann = MakeClient("ann");
    TestClient bob = MakeClient("bob");
};

TEST_F(LargestDataTest, LargestArenaTeamsAreAccepted)
{
    ann.host.team = MakeLargestTeam();
    for (const BattleType arena : {BattleType::ARENA, BattleType::ARENA_GLOBAL}) {
        WinMatches(ann.player, arena, 3000);
        WinMatches(bob.player, arena, 3000);
        Finish(ann.cloud.SaveAsync());
        Finish(ann.cloud.Arena().SaveAsync(arena));
        const DocumentReference team = ann.cloud.Arena().GetOwnDocument(arena);
        for (int other = 0; other < 30; ++other)
            Write({team.collection, MakeId(other)}, Read(team));
        const std::vector<Document> opponents = Finish(bob.host.QueryOpponentsAsync(arena, 300));
        EXPECT_EQ(opponents.size(), 20u);
        EXPECT_EQ(std::ranges::count(opponents, Read(team)), 20);
    }
}

// On its first day, the account plays on all servers, gets far on one of them, and buys everything there. While the
// world can't be reached, the purchases wait, so that one write has the receipts of all.
TEST_F(LargestDataTest, NewAccountCanPlayAndBuyEverywhere)
{
    for (const ServerType server : EnumMembers<ServerType>()) {
        ASSERT_TRUE(ann.SignIn(server)) << EnumName(server);
        Finish(ann.cloud.SaveAsync());
    }

    Document advanced = ReadPlayerFile("grown");
    advanced.Map("AAUserData").Set("NickName", ann.player.Profile().GetNickName());
    for (const char* arena : {"ARENA", "ARENA_GLOBAL"})
        advanced.Map("Dungeon").Map(arena).Set("VN0", 0.0); // ratings need matches
    LoadPlayer(ann.player, advanced);
    Finish(ann.cloud.SaveAsync());
    ann.host.team = MakeLargestTeam();
    for (const BattleType arena : {BattleType::ARENA, BattleType::ARENA_GLOBAL})
        Finish(ann.cloud.Arena().SaveAsync(arena));

    ann.rules->onlyWrites = true;
    ann.rules->fail = [rules = ann.rules.get()] {
        rules->callsUntilFault = 1; // the next one, too
        throw StoreError("the disk is full");
    };
    ann.rules->callsUntilFault = 1;
    std::vector<Task<RewardList>> purchases;
    for (const ShopType shelf : EnumMembers<ShopType>())
        for (const ShopProductRow& product : Tables().GetShopProducts(shelf))
            if (product.GetBuyType() == ShopBuyType::CASH)
                purchases.push_back(ann.cloud.ApplyRewardsAsync(
                    {RewardEntry(GoodsType::CRYSTAL, 1)}, RewardAddType::USER_SHOP, false,
                    {{fmt::format("{:064}", purchases.size()), std::to_string(product.GetId()), std::string(200, 'x'),
                      "2026/12/25 10:15:00"}}));
    EXPECT_GT(purchases.size(), 50u);
    Scheduler::Get().WaitForWork();
    ann.rules->callsUntilFault = 0;
    EXPECT_TRUE(RunFramesUntil([&] {
        Clock::Get().Advance(1);
        ann.cloud.Tick();
        return std::ranges::all_of(purchases, [](const Task<RewardList>& purchase) { return purchase.IsDone(); });
    }));
    EXPECT_EQ(Read(ann.cloud.GetUserDocument("ReceiptID")).Size(), purchases.size() + 2);
    ann.host.boxes.clear(); // about the outage
}

// Ten members, fifty applicants, and the wars of a week before maintenance deletes them.
TEST_F(LargestDataTest, LargestGuildIsAccepted)
{
    ann.player.Profile().SetGoods(GoodsType::CRYSTAL, GameConstants::GuildCreateCost);
    ASSERT_TRUE(Finish(ann.cloud.Guild().CreateAsync(0, LongName, LongText, GuildJoinType::APPROVAL)));
    const DocumentReference guild = ann.cloud.Guild().GetDocument(LongName);
    const std::string annsKey = ann.player.GetUserServerKey();
    Document members;
    for (int other = 0; other < 8 + GuildInfo::MaxApplicants - 1; ++other) {
        Document& member = members.Map(MakeId(other) + "_KOR1") = Read(guild).GetMap("GuildMember").GetMap(annsKey);
        member.Set("AAUID", MakeId(other)).Set("MemberGradeType", 0).Set("JoinState", other < 8 ? 1 : 2);
        for (int week = 0; week < 3; ++week)
            member.Set(GetRatingKey(GameUtil::GetWeekKey(week)), GameConstants::GuildWeeklyRatingLimit);
    }
    Write(guild, {{"GuildMember", members}, {"GuildData", Document{{"Level", GameConstants::GuildLevelLimit}}}});
    EXPECT_EQ(Finish(bob.cloud.Guild().JoinAsync(LongName)), GuildDocuments::JoinResult::Waiting);
    EXPECT_TRUE(Finish(ann.cloud.Guild().VisitAsync()));
    EXPECT_TRUE(Finish(ann.cloud.Guild().AcceptAsync(bob.player.GetUserServerKey())));

    // The opponent is as large.
    Write({guild.collection, "Owls"}, Read(guild));
    Write({guild.collection, "Owls"}, {{"GuildData", Document{{"GuildName", "Owls"}}}});
    ASSERT_TRUE(Finish(ann.cloud.GuildWar().VisitAsync()));
    const auto attack = [](TestClient& client, int place) {
        ASSERT_TRUE(Finish(client.cloud.Guild().LoadAsync()));
        GuildWarOpponent& war = client.player.GuildWar().GetOpponent();
        ASSERT_TRUE(war.HasMemberAt(place));
        GuildWarMember target = *war.GetMemberAt(place);
        target.SetHp(0);
        war.SetTarget(target);
        client.player.GuildWar().AddRating(1000);
        Finish(client.host.SaveGuildMemberAsync(true));
    };
    attack(ann, 0);
    const std::string today = std::to_string(GameUtil::GetServerDateKey());
    Document day = Read(guild).GetMap("GuildWar1").GetMap(today);
    for (const auto& [key, member] : members)
        day.Map("GuildWarBattleLog").Set(key, day.GetMap("GuildWarBattleLog").GetMap(annsKey));
    Document wars;
    for (int ago = 0; ago < 7; ++ago)
        wars.Set(std::to_string(GameUtil::GetDateNumberAfterDays(-ago)), day);
    Write(guild, {{"GuildWar1", wars}});

    attack(bob, 1);
    EXPECT_EQ(
        Read(guild).GetMap("GuildWar1").GetMap(today).GetMap("GuildWarMember").GetMap("1").Get<std::int64_t>("Hp", 9),
        0);
    GuildInfo changed = ann.player.GuildWar().GetGuild();
    changed.SetGuildDesc("Hoo");
    EXPECT_TRUE(Finish(ann.cloud.Guild().SaveDataAsync(changed)));
    Document other = Read(guild);
    for (int number = 0; number < 20; ++number) {
        other.Map("GuildData").Set("GuildName", std::to_string(number)).Set("EmptyMemberCount", 1);
        Write({guild.collection, std::to_string(number)}, other);
    }
    EXPECT_EQ(Finish(bob.cloud.Guild().LoadJoinListAsync()).size(), 1 + 15u)
        << "the own guild, and those with free places";
    EXPECT_TRUE(Finish(bob.cloud.Guild().QuitAsync()));
}

TEST_F(LargestDataTest, FullestChannelAcceptsMessages)
{
    for (TestClient* client : {&ann, &bob})
        client->cloud.Chat().Subscribe(ChatChannelType::WORLD);
    ASSERT_TRUE(Finish(ann.cloud.Chat().SendAsync(ChatChannelType::WORLD, LongText)));
    const DocumentReference channel{"6Chat", "ENGLISH"};
    const Value line = Read(channel).begin()->value;
    Document lines;
    for (int other = 1; other < 2 * static_cast<int>(KeptMessages); ++other)
        lines.Set(fmt::format("{}:{}", GameUtil::GetServerTimeSeconds() - 61 - other, LongName), line);
    Write(channel, lines);
    Clock::Get().Advance(1); // lines stand in the order of their seconds
    EXPECT_TRUE(Finish(bob.cloud.Chat().SendAsync(ChatChannelType::WORLD, Repeat("\"", 100))));
    const auto& heard = ann.player.Chat().GetChannel(ChatChannelType::WORLD);
    EXPECT_TRUE(RunFramesUntil([&] { return heard.back().text == Repeat("\"", 100); }));
}

} // namespace
} // namespace lantern
