/*
 * Checks what a pass of TendWorld leaves in the world's documents: rankings, chat messages and
 * guild records. The fixture's tests follow one path: Merge writes the documents that games would
 * leave, a write transaction runs TendWorld, and Get reads the result back. Each test has its own
 * folder and database, but the Clock is shared and decides which days and weeks count as current.
 * The last test works without the fixture and gives two stores a counting function in place of
 * TendWorld, to see which of them runs it.
 */
#include "cloud/WorldUpkeep.h"

#include "../documents/StoreFixture.h"
#include "cloud/GameWorld.h"
#include "core/GameDate.h"
#include "engine/device/Clock.h"
#include "engine/documents/AccountRegister.h"
#include "engine/documents/DocumentDatabase.h"

namespace lantern {
namespace {

class WorldUpkeepTest : public testing::Test
{
protected:
    void Merge(const DocumentReference& document, const Document& fields)
    {
        database.Write([&](DocumentTransaction& documents) { documents.Merge(document, fields); });
    }
    Document Get(const DocumentReference& document)
    {
        // The document is copied out, so the result stays usable after the read transaction has
        // ended.
        Document data;
        database.Read([&](DocumentReader& documents) { data = documents.Get(document).data; });
        return data;
    }

    // Must be declared before the database, which opens a file in it and has to be destroyed
    // before the folder.
    const TestFolder folder;
    DocumentDatabase database{folder.path / "world.db", MakeEmptyWorld()};
};

TEST_F(WorldUpkeepTest, RanksPlayersByTheirOwnDocuments)
{
    std::vector<std::string> players;
    // Stage and arena values run in opposite directions: P4 has the best stage, 400, but the
    // lowest arena rating, 996.5. A ranking that used the wrong field would therefore show the
    // wrong order.
    for (int i = 0; i < 5; ++i) {
        players.push_back(MakeUserId());
        Merge({"2User_KOR2", players[i]},
              {{"AAUserData", Document{{"NickName", "P" + std::to_string(i)}, {"Level", i}, {"StageBest", i * 100}}},
               {"Dungeon", Document{{"ARENA", Document{{"VN0", 1000.5 - i}}}}}});
    }
    database.Write(TendWorld);
    const Document stage = Get({"5Ranking_KOR2", "Stage"});
    // P0 has StageBest 0, so four of the five players remain.
    EXPECT_EQ(stage.Size(), 4u) << "who has reached nothing isn't listed";
    EXPECT_EQ(
        stage.GetMap("0"),
        (Document{
            {"AAUID", players[4]}, {"Level", 4}, {"NickName", "P4"}, {"Rank", 1}, {"Rating", 400}, {"Server", 2}}));
    // Keys count from 0 while Rank counts from 1, so the fifth and last arena player is found at
    // "4".
    EXPECT_EQ(Get({"5Ranking_KOR2", "Arena"}).GetMap("4").Get<std::string>("AAUID", ""), players[4]);
    EXPECT_TRUE(Get({"5Ranking", "Stage"}).IsEmpty());

    // A list that has become shorter keeps nothing of its old end.
    database.Write([&](DocumentTransaction& documents) { documents.Remove({"2User_KOR2", players[4]}); });
    // Without P4 the list is P3, P2, P1 at "0" to "2". If the new list were merged over the old
    // one, "3" would survive and show P1 a second time.
    database.Write(TendWorld);
    EXPECT_EQ(Get({"5Ranking_KOR2", "Stage"}).Size(), 3u);
}

TEST_F(WorldUpkeepTest, RanksTeamsAndGuildsOfAGroupTogether)
{
    const std::string player = MakeUserId();
    // The server is part of the document's name here: the suffix _USA2 comes back as Server 502 in
    // the ranking, and the rest of the name as AAUID.
    Merge({"4ArenaGlobal2", player + "_USA2"}, {{"1NickName", "Ann"}, {"2Rating", 70.0}, {"4Level", 9}});
    EXPECT_EQ(Get({"5Ranking_ArenaGlobal2", "ArenaGlobal"}), Document());
    const std::string week = std::to_string(GameUtil::GetWeekKey(0));
    // Guild Gi has rating i, so G120 leads. The list ends after 100 guilds: key "99" holds rank
    // 100, which is 120 - 99 = 21, and G1 to G20 are left out. GuildData has no level, and the
    // ranking shows 1 for it.
    for (int i = 1; i <= 120; ++i)
        Merge({"7Guild", "G" + std::to_string(i)},
              {{"GuildData", Document{{"MarkIndex", 3}}}, {"Rating_" + week, Document{{"Rating", i}}}});
    database.Write(TendWorld);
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

TEST_F(WorldUpkeepTest, KeepsTheNewestMessages)
{
    Merge({"7Guild2", "Owls"}, {{"GuildData", Document{{"EmptyMemberCount", 0}}}});
    // A public channel and a guild's channel have the same limit.
    for (const char* channel : {"KOREAN", "zGuild_Owls"}) {
        Document messages;
        // The names start with a time of equal length, so their order as text is also their order
        // in time. Of the messages 0 to 299 the newest 200 stay, which makes number 100 the first
        // one kept.
        for (int i = 0; i < 300; ++i)
            messages.Set(std::to_string(63902000000 + i) + ":Ann", Document{{"S", "hi"}});
        Merge({"6Chat", channel}, messages);
        database.Write(TendWorld);
        const Document kept = Get({"6Chat", channel});
        EXPECT_EQ(kept.Size(), 200u);
        EXPECT_EQ(kept.begin()->name, "63902000100:Ann");
    }
}

TEST_F(WorldUpkeepTest, KeepsOfGuildsWhatIsStillAskedFor)
{
    using namespace std::chrono;
    // Weeks are named after the Sunday that ends them. On this day 20270103 is the current week,
    // 20261227 the last one and 20261220 the one before.
    Clock::Get().SetUtcNow(sys_days{2026y / December / 30}); // a Wednesday
    const Document war{{"20261228", Document{}},
                       {"20261229", Document{}},
                       {"20261230", Document{}},
                       {"20270103_Bouns", Document{}},
                       {"20261227_Bouns", Document{}}};
    const Document member{{"Level", 7}, {"Rating_20261220", 1}, {"Rating_20261227", 2}, {"Rating_20270103", 3}};
    Merge({"7Guild", "Owls"}, {{"GuildData", Document{{"EmptyMemberCount", 0}}},
                               {"GuildMember", Document{{"12345678_KOR1", member}}},
                               {"GuildWar1", war},
                               {"Rating_20261220", Document{}},
                               {"Rating_20261227", Document{}}});
    database.Write(TendWorld);
    const Document guild = Get({"7Guild", "Owls"});
    // One of the five fields goes. The two recent weeks are still needed, so the rating of
    // 20261220 is the one out of date, both in the guild and in its member's record.
    EXPECT_EQ(guild.Size(), 4u);
    EXPECT_EQ(guild.GetMap("GuildWar1").Size(), 3u) << "yesterday, today and this week's bonus";
    EXPECT_EQ(guild.GetMap("GuildMember").GetMap("12345678_KOR1").Size(), 3u);
}

// The game that holds the world's lock does its work; when it is gone, the next one does.
TEST(WorldUpkeep, IsDoneByOneGameAtATime)
{
    const TestFolder folder;
    // The stores' functions refer to these counters and to the folder, so they are declared before
    // the stores and destroyed after them. Being atomic, they may be raised on another thread than
    // the one that reads them.
    std::atomic<int> first = 0;
    std::atomic<int> second = 0;
    const auto openStore = [&](std::atomic<int>& count) {
        DocumentWorld world;
        world.rules = std::make_shared<OpenRules>();
        world.tend = [&](DocumentTransaction&) { ++count; };
        auto store = std::make_unique<DocumentStore>(folder.path / "world.db", world);
        Finish(store->Get({"a", "b"}));
        return store;
    };
    auto firstStore = openStore(first);
    // The first store must have done its work before the second opens, or the second could take
    // the lock.
    EXPECT_TRUE(RunFramesUntil([&] { return first == 1; }));
    auto secondStore = openStore(second);
    const UtcTime now = Clock::Get().GetUtcNow();
    // Eleven minutes later the work is due again. The first store does it a second time, which
    // shows that it keeps the lock between passes.
    Clock::Get().SetUtcNow(now + std::chrono::minutes(11));
    EXPECT_TRUE(RunFramesUntil([&] { return first == 2; }));
    EXPECT_EQ(second, 0);
    // Destroying the store gives up the lock. The clock isn't moved again, so the second store
    // takes over without another wait.
    firstStore.reset();
    EXPECT_TRUE(RunFramesUntil([&] { return second == 1; }));
    // The clock is shared by the whole process, so later tests need the old time back.
    Clock::Get().SetUtcNow(now);
}

} // namespace
} // namespace lantern
