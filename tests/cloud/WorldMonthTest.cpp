// Two players play twice a week for two months, with all features that leave data in the shared documents.
#include "cloud/GuildDocuments.h"
#include "cloud/WorldClock.h"
#include "CloudFixture.h"
#include "core/GameDate.h"
#include "engine/documents/Sql.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/GuildWarService.h"

#include <deque>

namespace lantern {
namespace {

// Plays two clients through the same session sixteen times against one world database and checks
// that the shared data stops growing. Play signs a client in, puts it in a guild if it has none,
// then leaves guild, war, chat and arena data behind. After both sessions of a visit, maintenance
// runs, and MeasureWorld then reads the database file directly. The Clock is shared, so moving it
// on moves both players and the maintenance together.
class WorldMonthTest : public CloudFixture
{
protected:
    void Play(TestClient& client, int player)
    {
        CloudStoreService& cloud = client.cloud;
        Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + std::chrono::minutes(5));
        ASSERT_TRUE(client.SignIn());
        cloud.Chat().Subscribe(ChatChannelType::WORLD);
        cloud.Chat().Subscribe(ChatChannelType::GUILD);
        // The order of players matters here: player 0 creates the guild that player 1 then joins
        // by name, so player 0 has to play first.
        if (client.player.Guild().GetGuildName().empty())
            Finish(player == 0 ? cloud.Guild().CreateAsync(0, "Friends", "", GuildJoinType::FREE) : JoinFriends(cloud));
        if (Finish(cloud.Guild().VisitAsync())) {
            client.player.GuildWar().AddRating(GameConstants::GuildAttendReward);
            Finish(cloud.Guild().SaveMemberAsync());
            Finish(cloud.GuildWar().VisitAsync());
        }
        for (const ChatChannelType channel : {ChatChannelType::WORLD, ChatChannelType::GUILD})
            Finish(cloud.Chat().SendAsync(channel, "Good evening!"));
        WinMatches(client.player, BattleType::ARENA, 20);
        Finish(cloud.SaveAsync());
        Finish(cloud.Arena().SaveAsync(BattleType::ARENA));
        EXPECT_TRUE(client.host.errors.empty());
    }
    static Task<bool> JoinFriends(CloudStoreService& cloud)
    {
        co_return co_await cloud.Guild().JoinAsync("Friends") == GuildDocuments::JoinResult::Joined;
    }

    // Size of the world without players' documents and chat, which have limits of their own.
    std::int64_t MeasureWorld() const
    {
        const std::unique_ptr<Sql> sql = OpenSql(folder.path / "world.db");
        // Adds up the lengths of names and values, not the size of the file, so pages that SQLite
        // keeps after a deletion don't count as growth.
        SqlRows rows = sql->Select("SELECT sum(length(field.name) + length(value)) FROM field"
                                   " JOIN document ON document.id = field.document"
                                   " WHERE collection NOT LIKE '2User%' AND collection <> '6Chat'");
        return rows.Next() ? rows.GetInteger(0) : 0;
    }
};

TEST_F(WorldMonthTest, MaintenanceKeepsWorldSizeConstant)
{
    std::int64_t afterAMonth = 0;
    // 84 hours are half a week, so 16 visits span 8 weeks.
    for (int visit = 1; visit <= 16; ++visit) {
        DocumentDatabase database(folder.path / "world.db", MakeWorldWithoutBots());
        database.Write([](DocumentTransaction& documents) { TrustClock(documents, Clock::Get().GetUtcNow()); });
        for (int player = 0; player < 2; ++player) {
            TestClient client = MakeClient("player" + std::to_string(player));
            Play(client, player);
        }
        RunMaintenanceNow(database, MakeWorldWithoutBots());
        if (visit == 8)
            afterAMonth = MeasureWorld();
        Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + std::chrono::hours(84));
    }
    // The lower limit proves that the sessions left data to measure; otherwise an empty world
    // would pass the next check. With 12,000 after visit 8, for example, the size after visit 16
    // must stay below 12,500.
    EXPECT_GT(afterAMonth, 10'000);
    EXPECT_LT(MeasureWorld(), afterAMonth + 500);
}

} // namespace
} // namespace lantern
