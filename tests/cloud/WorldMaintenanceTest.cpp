#include "cloud/WorldMaintenance.h"

#include "../documents/StoreFixture.h"
#include "cloud/Collections.h"
#include "cloud/Moderation.h"
#include "cloud/NameClaims.h"
#include "cloud/WorldClock.h"
#include "cloud/WorldStore.h"
#include "core/GameDate.h"
#include "engine/device/Clock.h"
#include "engine/documents/AccountRegister.h"
#include "engine/documents/DocumentDatabase.h"
#include "features/guild/GuildInfo.h"

#include <fmt/format.h>
#include <limits>

namespace lantern {
namespace {

using namespace std::chrono;

// It is noon on a Wednesday.
class WorldMaintenanceTest : public testing::Test
{
protected:
    struct WorldTime
    {
        WorldTime() { Clock::Get().SetUtcNow(sys_days{2026y / December / 30} + 12h); }
        ~WorldTime() { Clock::Get().SetUtcNow(before); }
        const UtcTime before = Clock::Get().GetUtcNow();
    };
    static void LetPass(milliseconds time) { Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + time); }

    void Merge(const DocumentReference& document, const Document& fields)
    {
        database.Write([&](DocumentTransaction& documents) { documents.Merge(document, fields); });
    }
    Document Get(const DocumentReference& document)
    {
        Document data;
        database.Read([&](DocumentReader& documents) { data = documents.Get(document).data; });
        return data;
    }

    void Maintain() { RunMaintenanceNow(database, MakeWorldWithoutBots()); }
    // Marks the guild as just visited.
    void Visit(const DocumentReference& guild, const Document& fields = {})
    {
        Merge(guild, fields);
        Merge(guild, {{"GuildData", Document{{"RefreshTime", GameUtil::GetServerTimeSeconds()}}}});
    }

    const WorldTime time;
    const TestFolder folder;
    DocumentDatabase database{folder.path / "world.db", MakeWorldWithoutBots()};
};

TEST_F(WorldMaintenanceTest, RanksPlayersByTheirOwnDocuments)
{
    std::vector<std::string> players;
    for (int i = 0; i < 5; ++i) {
        players.push_back(MakeUserId());
        Merge({"2User_KOR2", players[i]},
              {{"AAUserData", Document{{"NickName", "P" + std::to_string(i)}, {"Level", i}, {"StageBest", i * 100}}},
               {"Dungeon", Document{{"ARENA", Document{{"VN0", 1000.5 - i}}}}}});
    }
    Maintain();
    const Document stage = Get({"5Ranking_KOR2", "Stage"});
    EXPECT_EQ(stage.Size(), 4u) << "players without a result aren't listed";
    EXPECT_EQ(
        stage.GetMap("0"),
        (Document{
            {"AAUID", players[4]}, {"Level", 4}, {"NickName", "P4"}, {"Rank", 1}, {"Rating", 400}, {"Server", 2}}));
    EXPECT_EQ(Get({"5Ranking_KOR2", "Arena"}).GetMap("4").Get<std::string>("AAUID", ""), players[4]);
    EXPECT_TRUE(Get({"5Ranking", "Stage"}).IsEmpty());

    // A list that has become shorter keeps nothing of its old end.
    database.Write([&](DocumentTransaction& documents) { documents.Remove({"2User_KOR2", players[4]}); });
    Maintain();
    EXPECT_EQ(Get({"5Ranking_KOR2", "Stage"}).Size(), 3u);
}

TEST_F(WorldMaintenanceTest, RanksTeamsAndGuildsOfAGroupTogether)
{
    const std::string player = MakeUserId();
    Merge({"4ArenaGlobal2", player + "_USA2"}, {{"1NickName", "Ann"}, {"2Rating", 70.0}, {"4Level", 9}});
    EXPECT_EQ(Get({"5Ranking_ArenaGlobal2", "ArenaGlobal"}), Document());
    const std::string week = std::to_string(GameUtil::GetWeekKey(0));
    for (int i = 1; i <= 120; ++i)
        Merge({"7Guild", "G" + std::to_string(i)},
              {{"GuildData", Document{{"MarkIndex", 3}}}, {"Rating_" + week, Document{{"Rating", i}}}});
    Maintain();
    EXPECT_EQ(Get({"5Ranking_ArenaGlobal2", "ArenaGlobal"}), (Document{{"0", Document{{"AAUID", player},
                                                                                      {"Level", 9},
                                                                                      {"NickName", "Ann"},
                                                                                      {"Rank", 1},
                                                                                      {"Rating", 70.0},
                                                                                      {"Server", 502}}}}));
    const Document guilds = Get({"7Guild_Ranking", "Ranking_" + week});
    EXPECT_EQ(guilds.Size(), 100u);
    EXPECT_EQ(guilds.GetMap("99"),
              (Document{{"GuildName", "G21"}, {"Level", 1}, {"MarkIndex", 3}, {"Rank", 100}, {"Rating", 21}}));
}

TEST_F(WorldMaintenanceTest, KeepsTheNewestMessages)
{
    Visit({"7Guild2", "Owls"});
    for (const char* channel : {"KOREAN", "zGuild_Owls"}) {
        Document messages;
        for (int i = 0; i < 300; ++i)
            messages.Set(std::to_string(63902000000 + i) + ":Ann", Document{{"S", "hi"}});
        Merge({"6Chat", channel}, messages);
        Maintain();
        const Document kept = Get({"6Chat", channel});
        EXPECT_EQ(kept.Size(), 200u);
        EXPECT_EQ(kept.begin()->name, "63902000100:Ann");
    }
}

// A guild with fields of several days and weeks, some of them expired.
Document MakeGuild()
{
    return {
        {"GuildMember",
         Document{{"12345678_KOR1",
                   Document{{"Level", 7}, {"Rating_20261220", 1}, {"Rating_20261227", 2}, {"Rating_20270103", 3}}}}},
        {"GuildWar1", Document{{"20261228", Document{}},
                               {"20261229", Document{}},
                               {"20261230", Document{}},
                               {"20270103_Bouns", Document{}},
                               {"20261227_Bouns", Document{}}}},
        {"Rating_20261220", Document{}},
        {"Rating_20261227", Document{}}};
}

TEST_F(WorldMaintenanceTest, DeletesExpiredGuildFields)
{
    const DocumentReference oldRanking{"7Guild_Ranking", "Ranking_20261213"};
    const DocumentReference newRanking{"7Guild_Ranking", "Ranking_20261227"};
    for (const DocumentReference& ranking : {oldRanking, newRanking})
        Merge(ranking, {{"0", Document{{"GuildName", "Owls"}}}});
    Visit({"7Guild", "Owls"}, MakeGuild());
    Merge({"7Guild", "Owls"}, {{"Rating_20261227", Document{{"Rating", 7}}}});
    Maintain();
    const Document guild = Get({"7Guild", "Owls"});
    EXPECT_EQ(guild.Size(), 4u);
    EXPECT_EQ(guild.GetMap("GuildWar1").Size(), 3u) << "yesterday, today and this week's bonus";
    EXPECT_EQ(guild.GetMap("GuildMember").GetMap("12345678_KOR1").Size(), 3u);
    EXPECT_TRUE(Get(oldRanking).IsEmpty());
    EXPECT_FALSE(Get(newRanking).IsEmpty());
}

// A clock that is wrong for an hour must not delete anything.
TEST_F(WorldMaintenanceTest, DeletesNothingWhileClockIsUntrusted)
{
    const DocumentReference owls{"7Guild", "Owls"};
    Visit(owls, MakeGuild());
    const Document before = Get(owls);
    LetPass(20 * 24h);
    Merge(owls, {{GetRatingKey(GameUtil::GetWeekKey(0)), Document{{"Rating", 5}}}});
    for (int visit = 0; visit < 6; ++visit, LetPass(10min))
        Maintain();
    EXPECT_FALSE(Get({"7Guild_Ranking", "Ranking_" + std::to_string(GameUtil::GetWeekKey(0))}).IsEmpty())
        << "rankings are drawn up as always";
    EXPECT_EQ(Get(owls).GetMap("GuildMember"), before.GetMap("GuildMember"));
    EXPECT_EQ(Get(owls).GetMap("GuildWar1"), before.GetMap("GuildWar1"));

    LetPass(-20 * 24h); // right again, and known to be
    Maintain();
    EXPECT_EQ(Get(owls).GetMap("GuildMember").GetMap("12345678_KOR1").Size(), 3u);

    // After a pause the world has to be in use for a while, be it a few minutes a month.
    LetPass(20 * 24h);
    Visit(owls, MakeGuild());
    for (int hour = 0; hour < 23; ++hour, LetPass(31 * 24h))
        Maintain();
    EXPECT_EQ(Get(owls).GetMap("GuildWar1").Size(), 5u);
    Maintain();
    EXPECT_EQ(Get(owls).GetMap("GuildWar1").Size(), 0u);

    LetPass(30 * 24h);
    Visit(owls, MakeGuild());
    database.Write([](DocumentTransaction& documents) { TrustClock(documents, Clock::Get().GetUtcNow()); });
    Maintain();
    EXPECT_EQ(Get(owls).GetMap("GuildWar1").Size(), 0u) << "an operator says that the time is right";
}

TEST_F(WorldMaintenanceTest, CorrectsFutureTimestamps)
{
    const DocumentReference channel{"6Chat", "KOREAN"};
    const DocumentReference owls{"7Guild", "Owls"};
    LetPass(20 * 24h);
    const std::string tomorrow = std::to_string(GameUtil::GetServerTimeSeconds()) + ":Ann";
    const Document visit{{"RefreshTime", GameUtil::GetServerTimeSeconds()}};
    Merge(channel, {{tomorrow, Document{{"S", "hi"}}}});
    Visit(owls, {{"GuildMember", Document{{"12345678_KOR1", visit}}}});
    LetPass(-20 * 24h);
    const std::int64_t now = GameUtil::GetServerTimeSeconds();
    Merge(channel, {{std::to_string(now) + ":Bob", Document{{"S", "hi"}}}});
    Maintain();
    EXPECT_EQ(Get(channel).Size(), 1u);
    EXPECT_EQ(Get(owls).GetMap("GuildData").Get<std::int64_t>("RefreshTime", 0), now);
    EXPECT_EQ(Get(owls).GetMap("GuildMember").GetMap("12345678_KOR1").Get<std::int64_t>("RefreshTime", 0), now);
}

TEST_F(WorldMaintenanceTest, DoesNotRankImplausibleScores)
{
    const std::string cheat = MakeUserId();
    Merge({"2User", cheat},
          {{"AAUserData", Document{{"NickName", "Eve"}, {"StageBest", std::numeric_limits<std::int64_t>::max()}}},
           {"Dungeon", Document{{"ARENA", Document{{"VN0", 1e12}}}, {"WORLDBOSS", Document{{"VN0", 1e306}}}}}});
    Merge({"4ArenaGlobal", cheat + "_KOR1"}, {{"2Rating", 1e12}});
    Merge({"7Guild", "Cheats"},
          {{GetRatingKey(GameUtil::GetWeekKey(0)), Document{{"Rating", std::numeric_limits<std::int64_t>::max()}}}});
    Maintain();
    for (const char* ranking : {"Stage", "Arena", "WorldBoss"})
        EXPECT_TRUE(Get({"5Ranking", ranking}).IsEmpty()) << ranking;
    EXPECT_TRUE(Get({"5Ranking_ArenaGlobal", "ArenaGlobal"}).IsEmpty());
    EXPECT_TRUE(Get({"7Guild_Ranking", "Ranking_20270103"}).IsEmpty());
}

TEST_F(WorldMaintenanceTest, BlockedPlayersAreNeitherRankedNorOpponents)
{
    const std::string honest = MakeUserId();
    const std::string cheat = MakeUserId();
    for (const std::string& player : {honest, cheat}) {
        const double rating = player == cheat ? 200 : 100;
        const Document arena{{"VN0", rating}};
        Merge({"2User_USA2", player}, {{"AAUserData", Document{{"StageBest", rating}}},
                                       {"Dungeon", Document{{"ARENA", arena}, {"ARENA_GLOBAL", arena}}}});
        Merge({"4Arena_USA2", player}, {{"2Rating", rating}, {"AAUID", player}});
        Merge({"4ArenaGlobal2", player + "_USA2"}, {{"2Rating", rating}, {"AAUID", player}});
    }
    const auto expectFirst = [&](const std::string& player) {
        Maintain();
        for (const DocumentReference& ranking : {DocumentReference{"5Ranking_USA2", "Stage"},
                                                 {"5Ranking_USA2", "Arena"},
                                                 {"5Ranking_ArenaGlobal2", "ArenaGlobal"}})
            EXPECT_EQ(Get(ranking).GetMap("0").Get<std::string>("AAUID", ""), player) << ranking.id;
        database.Read([&](DocumentReader& documents) {
            for (const char* arena : {"4Arena_USA2", "4ArenaGlobal2"}) {
                const auto opponents = documents.Query(DocumentQuery(arena, "2Rating").Above(0).HighestBy("2Rating"));
                EXPECT_EQ(opponents.at(0).data,
                          (Document{{"2Rating", player == cheat ? 200.0 : 100.0}, {"AAUID", player}}));
            }
        });
    };
    const auto block = [&](bool bBlocked) {
        database.Write([&](DocumentTransaction& documents) { EXPECT_TRUE(SetBlocked(documents, cheat, bBlocked)); });
    };
    expectFirst(cheat);
    block(true);
    expectFirst(honest);
    block(false);
    expectFirst(cheat);
}

TEST_F(WorldMaintenanceTest, ImplausiblePlayersTakeNoRank)
{
    const auto play = [](DocumentTransaction& documents, const std::string& player, int stage) {
        documents.Merge({"2User", player}, {{"AAUserData", Document{{"StageBest", stage}}}});
    };
    const std::string honest = MakeUserId();
    database.Write([&](DocumentTransaction& documents) {
        play(documents, honest, 290);
        for (int i = 0; i < 1100; ++i)
            play(documents, MakeUserId(), 34'000 + i); // on their first day
    });
    Maintain();
    EXPECT_EQ(Get({"5Ranking", "Stage"}).Size(), 1u);
    EXPECT_EQ(Get({"5Ranking", "Stage"}).GetMap("0").Get<std::string>("AAUID", ""), honest);
    LetPass(365 * 24h);
    Maintain();
    EXPECT_EQ(Get({"5Ranking", "Stage"}).Size(), 1000u) << "by now they may have come so far";
}

// A few such documents, read whole, would take all memory that the world has.
TEST_F(WorldMaintenanceTest, DoesNotRankOversizedDocuments)
{
    const std::string honest = MakeUserId();
    const std::string week = GetRatingKey(GameUtil::GetWeekKey(0));
    for (const bool bMuch : {false, true}) {
        const Document more{{"x", std::string(bMuch ? 1'100'000 : 1, 'x')}};
        Merge({"2User", bMuch ? MakeUserId() : honest}, {{"AAUserData", Document{{"StageBest", 100}}}, {"Shop", more}});
        Merge({"7Guild", bMuch ? "Much" : "Owls"}, {{week, Document{{"Rating", 5}}}, {"GuildWar1", more}});
    }
    Maintain();
    const Document players = Get({"5Ranking", "Stage"});
    const Document guilds = Get({"7Guild_Ranking", "Ranking_" + std::to_string(GameUtil::GetWeekKey(0))});
    EXPECT_EQ(players.Size(), 1u);
    EXPECT_EQ(players.GetMap("0").Get<std::string>("AAUID", ""), honest);
    EXPECT_EQ(guilds.Size(), 1u);
    EXPECT_EQ(guilds.GetMap("0").Get<std::string>("GuildName", ""), "Owls");
}

TEST_F(WorldMaintenanceTest, MigratedNamesBlockLookalikes)
{
    Merge({"3NickName", "someone_EUR1"}, {{"NickName", "ann"}});
    Merge({"2User_EUR1", "someone"}, {{"AAUserData", Document{{"NickName", "Ann"}, {"StageBest", 1}}}});
    Merge({"8GuildName", "owls"}, {{"GuildNameLower", "owls"}});
    Merge({"7Guild", "Owls"}, {{"GuildData", Document{{"GuildNameLower", "owls"}}}});
    Maintain();
    database.Read([](DocumentReader& documents) {
        EXPECT_TRUE(IsNameTaken(documents, NickNames, "\u0410nn")); // Cyrillic
        EXPECT_TRUE(IsNameTaken(documents, GuildNames, "\u041Ewls"));
        EXPECT_FALSE(IsNameTaken(documents, NickNames, "Owls"));
    });
}

// Maintenance may be interrupted, and players rename themselves meanwhile.
TEST_F(WorldMaintenanceTest, NameMigrationRunsInSteps)
{
    constexpr int Count = 250;
    const auto getId = [](int number) { return fmt::format("player{:03}", number); };
    database.Write([&](DocumentTransaction& documents) {
        for (int i = 0; i < Count; ++i) {
            documents.Merge({"3NickName", getId(i)}, {{"NickName", fmt::format("ann{}", i)}});
            documents.Merge({"2User", getId(i)}, {{"AAUserData", Document{{"NickName", fmt::format("Ann{}", i)}}}});
        }
    });
    MaintenanceSteps first;
    database.Read([&](DocumentReader& documents) { first = MigrateNameClaims(documents); });
    Merge({"3NickName", getId(0)}, MakeNickNameClaim(getId(0), "Bob"));
    database.Write([&](DocumentTransaction& documents) { documents.Remove({"3NickName", getId(1)}); });
    for (const auto& step : first)
        database.Write(step);
    EXPECT_FALSE(Get({"3NickName", getId(Count - 1)}).Has("Look")) << "not all at once";

    Maintain();
    EXPECT_EQ(Get({"3NickName", getId(0)}).Get<std::string>("Name", ""), "Bob");
    EXPECT_TRUE(Get({"3NickName", getId(1)}).IsEmpty());
    for (int i = 2; i < Count; ++i)
        EXPECT_EQ(Get({"3NickName", getId(i)}).Get<std::string>("Name", ""), fmt::format("Ann{}", i));
}

// The client that holds the world's lock runs the maintenance; when it ends, the next one takes over.
TEST(MaintenanceLock, OneProcessMaintainsWorldAtATime)
{
    const TestFolder folder;
    std::atomic<int> first = 0;
    std::atomic<int> second = 0;
    const auto openStore = [&](std::atomic<int>& count) {
        WorldDefinition world;
        world.rules = std::make_shared<OpenRules>();
        world.maintenance = {[&](DocumentReader&, UtcTime) {
            ++count;
            return MaintenanceSteps();
        }};
        auto store = std::make_unique<DocumentStore>(folder.path / "world.db", world);
        Finish(store->Get({"a", "b"}));
        return store;
    };
    auto firstStore = openStore(first);
    EXPECT_TRUE(RunFramesUntil([&] { return first == 1; }));
    auto secondStore = openStore(second);
    const UtcTime now = Clock::Get().GetUtcNow();
    Clock::Get().SetUtcNow(now + minutes(11));
    EXPECT_TRUE(RunFramesUntil([&] { return first == 2; }));
    EXPECT_EQ(second, 0);
    firstStore.reset();
    EXPECT_TRUE(RunFramesUntil([&] { return second == 1; }));
    Clock::Get().SetUtcNow(now);
}

} // namespace
} // namespace lantern
