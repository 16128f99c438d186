// A modified client in a world with unmodified ones.
#include "CloudFixture.h"
#include "ForbiddenWrites.h"

namespace lantern {
namespace {

TEST_F(CloudFixture, ForbiddenWritesAreRefused)
{
    TestClient honest = MakeClient("honest");
    ASSERT_TRUE(honest.SignIn());
    ASSERT_TRUE(Finish(honest.cloud.SetNickNameAsync("Lantern", 0)));
    ASSERT_TRUE(Finish(honest.cloud.Guild().CreateAsync(0, "Owls", "", GuildJoinType::FREE)));
    honest.cloud.Chat().Subscribe(ChatChannelType::WORLD);
    Finish(honest.cloud.Chat().SendAsync(ChatChannelType::WORLD, "Good evening!"));

    TestClient changed = MakeClient("changed");
    ASSERT_TRUE(changed.SignIn());
    const ForbiddenWriteTargets targets{.intruder = changed.player.Profile().GetUserId(),
                                        .victim = honest.player.Profile().GetUserId(),
                                        .victimName = "Lantern",
                                        .guild = "Owls",
                                        .chatLine = Read({"6Chat", "ENGLISH"}).begin()->name};
    EXPECT_EQ(TryForbiddenWrites(changed.cloud.Store(), targets), std::vector<std::string>());

    // The unmodified client isn't affected.
    EXPECT_TRUE(Finish(honest.cloud.Guild().VisitAsync()));
    Finish(honest.cloud.SaveAsync());
    EXPECT_TRUE(honest.host.errors.empty());
}

} // namespace
} // namespace lantern
