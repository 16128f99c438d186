// What players see of each other: arenas, rankings, and player pages.
#include "CloudFixture.h"
#include "features/arena/ArenaUserEntry.h"
#include "features/dungeons/DungeonDataSet.h"

#include <algorithm>

namespace lantern {
namespace {

using OtherPlayersTest = CloudFixture;

TEST_F(OtherPlayersTest, ArenaOpponentsHaveSimilarRating)
{
    TestClient client = MakeClient("ann");
    ASSERT_TRUE(client.SignIn(ServerType::KOR2));
    const auto find = [&](BattleType arena, int rating, int gap) {
        DungeonProgress& record = client.player.Dungeons().GetDungeonRecord(arena);
        record.SetValue(0, rating);
        std::vector<double> ratings;
        for (const Document& entry : Finish(client.host.QueryOpponentsAsync(arena, gap)))
            ratings.push_back(entry.Get("2Rating", 0.0));
        std::ranges::sort(ratings);
        return ratings;
    };
    for (const char* collection : {"4Arena_KOR2", "4ArenaGlobal2"})
        for (const double rating : {1000, 1001, 2000, 2199, 2200, 11400, 11401, 12599, 12600})
            Write({collection, std::to_string(rating)}, {{"2Rating", rating}});
    client.host.wasBlocked = false;
    for (const BattleType arena : {BattleType::ARENA, BattleType::ARENA_GLOBAL}) {
        EXPECT_EQ(find(arena, 2000, 1000), (std::vector<double>{1001, 2000, 2199}));
        EXPECT_EQ(find(arena, 2197, 13), (std::vector<double>{2199})) << "less than 3 above";
        EXPECT_EQ(find(arena, 2197, 12), std::vector<double>()) << "less than 2 above";
        EXPECT_EQ(find(arena, 12000, 600), (std::vector<double>{11401, 12599})) << "the range is symmetric at the top";
    }
    EXPECT_FALSE(client.host.wasBlocked) << "the game goes on meanwhile";
}

TEST_F(OtherPlayersTest, OtherPlayersCanReadTeams)
{
    TestClient ann = MakeClient("ann");
    TestClient bob = MakeClient("bob");
    ASSERT_TRUE(ann.SignIn());
    ASSERT_TRUE(bob.SignIn(ServerType::JAP1));
    ArenaUserCharEntry hero;
    hero.SetCharId(40003);
    hero.SetStat(StatType::ATTACK, 12.5);
    ann.host.team = {{}, hero};
    WinMatches(ann.player, BattleType::ARENA, 150);
    Finish(ann.cloud.SaveAsync());
    Finish(ann.cloud.Arena().SaveAsync(BattleType::ARENA));
    Finish(ann.cloud.Arena().SaveAsync(BattleType::ARENA_GLOBAL));

    const std::string id = ann.player.Profile().GetUserId();
    const auto entry = Finish(bob.cloud.Arena().GetUserAsync(id, ServerType::KOR1));
    ASSERT_TRUE(entry);
    EXPECT_EQ(entry->Get("2Rating", 0.0), 150);
    EXPECT_EQ(entry->GetMap("Char").Size(), 25u);
    EXPECT_EQ(entry->GetMap("Char").GetMap("1").Get<std::int64_t>("ID", 0), 40003);
    EXPECT_EQ(entry->GetMap("Char").GetMap("1").GetMap("Stat").Get("ATTACK", 0.0), 12.5);
    EXPECT_EQ(entry->GetMap("Char").GetMap("2").GetMap("Stat").Get("ATTACK", 0.0), 1) << "an empty place";
    EXPECT_FALSE(Finish(bob.cloud.Arena().GetUserAsync(id, ServerType::NONE))) << "not on the player's own server";

    const Document global = Read({"4ArenaGlobal", id + "_KOR1"});
    EXPECT_EQ(global.GetMap("Char2").Size(), 25u);
    EXPECT_EQ(global.Get<std::int64_t>("5Server", 0), 1);

    const auto page = Finish(bob.cloud.GetUserChatInfoAsync(id, ServerType::KOR1));
    ASSERT_TRUE(page);
    EXPECT_EQ(page->GetMap("AAUserData").Size(), 6u);
    EXPECT_FALSE(Finish(bob.cloud.GetUserChatInfoAsync(id, ServerType::NONE)));
}

// Worlds may hold such documents from older times.
TEST_F(OtherPlayersTest, OversizedDocumentsDoNotHideOthers)
{
    TestClient client = MakeClient("ann");
    ASSERT_TRUE(client.SignIn());
    WinMatches(client.player, BattleType::ARENA, 1000);
    const Document much{{"x", std::string(400'000, 'x')}};
    for (int number = 0; number < 16; ++number) {
        const std::string id = std::to_string(number);
        const bool bMuch = number > 0;
        Write({"4Arena", id}, {{"2Rating", 1000.0}, {"Char", bMuch ? much : Document{{"0", Document{{"ID", 1}}}}}});
        Write({"7Guild", id},
              {{"GuildData", Document{{"GuildName", id}, {"EmptyMemberCount", 1}, {"RefreshTime", number}}},
               {"GuildWar1", bMuch ? much : Document()}});
    }
    EXPECT_EQ(Finish(client.host.QueryOpponentsAsync(BattleType::ARENA, 300)).size(), 1u);
    const std::vector<GuildInfo> guilds = Finish(client.cloud.Guild().LoadJoinListAsync());
    ASSERT_EQ(guilds.size(), 1u) << "though fifteen were visited later";
    EXPECT_EQ(guilds.front().GetGuildName(), "0");
}

// Chat messages and guild war defenders name a player's server, and a modified client can write anything there.
TEST_F(OtherPlayersTest, UnknownServerFindsNoPlayer)
{
    TestClient ann = MakeClient("ann");
    TestClient bob = MakeClient("bob");
    ASSERT_TRUE(ann.SignIn());
    ASSERT_TRUE(bob.SignIn(ServerType::JAP1));
    const std::string id = ann.player.Profile().GetUserId();
    for (const ServerType nowhere : {static_cast<ServerType>(99), ServerType::MAX}) {
        EXPECT_FALSE(Finish(bob.cloud.GetUserChatInfoAsync(id, nowhere)));
        EXPECT_FALSE(Finish(bob.cloud.Arena().GetUserAsync(id, nowhere)));
    }
    EXPECT_TRUE(bob.player.IsLoaded());
}

TEST_F(OtherPlayersTest, RankingIsReadFromItsServersCollection)
{
    TestClient client = MakeClient("ann");
    ASSERT_TRUE(client.SignIn(ServerType::JAP1));
    Write({"5Ranking_JAP1", "Arena"}, {{"0", Document{{"Rank", 1}}}});
    Write({"5Ranking_ArenaGlobal", "ArenaGlobal"}, {{"0", Document{{"Rank", 1}}}});
    EXPECT_TRUE(Finish(client.host.ReadRankingAsync(BattleType::ARENA, "Arena")));
    EXPECT_TRUE(Finish(client.host.ReadRankingAsync(BattleType::ARENA_GLOBAL, "ArenaGlobal")));
    EXPECT_FALSE(Finish(client.host.ReadRankingAsync(BattleType::WORLDBOSS, "WorldBoss"))) << "not drawn up yet";
}

} // namespace
} // namespace lantern
