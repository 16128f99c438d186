// Two clients request the same thing at the same time, each through its own store: one gets it, and no write is lost.
#include "CloudFixture.h"
#include "core/constants/Social.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/GuildWarService.h"

namespace lantern {
namespace {

class RaceTest : public CloudFixture
{
protected:
    RaceTest()
    {
        for (TestClient* client : {&ann, &bob, &eve})
            EXPECT_TRUE(client->SignIn());
        ann.player.Profile().SetGoods(GoodsType::CRYSTAL, GameConstants::GuildCreateCost);
        EXPECT_TRUE(Finish(ann.cloud.Guild().CreateAsync(2, "Owls", "Hoo", GuildJoinType::FREE)));
    }

    // How many of the two end with this result. A task that the access rules refuse has none.
    template <class T>
    static int CountResults(Task<T> first, Task<T> second, T wanted)
    {
        RunFramesUntil([&] { return first.IsDone() && second.IsDone(); });
        int count = 0;
        for (Task<T>* task : {&first, &second})
            try {
                count += task->Result() == wanted;
            } catch (const TaskCancelled&) {
            }
        return count;
    }

    TestClient ann = MakeClient("ann");
    TestClient bob = MakeClient("bob");
    TestClient eve = MakeClient("eve");
};

TEST_F(RaceTest, ConcurrentClaimsGiveNickNameToOnePlayer)
{
    EXPECT_EQ(CountResults(ann.cloud.SetNickNameAsync("Walker", 0), bob.cloud.SetNickNameAsync("Walker", 0), true), 1);
    int holders = 0;
    for (TestClient* client : {&ann, &bob})
        holders +=
            Read({"3NickName", client->player.Profile().GetUserId()}).Get<std::string>("NickName", "") == "walker";
    EXPECT_EQ(holders, 1);
}

TEST_F(RaceTest, ConcurrentJoinsFillLastPlaceOnce)
{
    TakePlaces("Owls", 3);
    EXPECT_EQ(CountResults(bob.cloud.Guild().JoinAsync("Owls"), eve.cloud.Guild().JoinAsync("Owls"),
                           GuildDocuments::JoinResult::Joined),
              1);
    EXPECT_EQ(Read({"7Guild", "Owls"}).GetMap("GuildMember").Size(), 5u);
}

TEST_F(RaceTest, ConcurrentMemberRatingsAreSummed)
{
    Finish(bob.cloud.Guild().JoinAsync("Owls"));
    ASSERT_TRUE(Finish(ann.cloud.Guild().LoadAsync()));
    constexpr int rounds = 10;
    for (int round = 0; round < rounds; ++round) {
        ann.player.GuildWar().AddRating(10);
        bob.player.GuildWar().AddRating(3);
        Task<> first = ann.cloud.Guild().SaveMemberAsync();
        Finish(bob.cloud.Guild().SaveMemberAsync());
        Finish(std::move(first));
    }
    ASSERT_TRUE(Finish(ann.cloud.Guild().LoadAsync()));
    EXPECT_EQ(ann.player.GuildWar().GetGuild().GetRatingThisWeek(), rounds * 13);
}

} // namespace
} // namespace lantern
