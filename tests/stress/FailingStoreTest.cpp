// The store fails at each call in turn, while a player does everything that is saved. Each time there is one message
// box at most, and the player has the state before or after the action, never half of it, also after the next sign-in.
#include "../cloud/CloudFixture.h"
#include "core/constants/Social.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/GuildWarService.h"
#include "features/shop/ShopPurchaseState.h"
#include "Stress.h"

#include <algorithm>
#include <cstdio>

namespace lantern {
namespace {

// What the game has shown the player.
struct ExpectedState
{
    double crystals = 0;
    double rating = 0;
    std::size_t purchases = 0;
    std::string nickName{GameConstants::DefaultNickName};
    std::string guild = "";

    bool operator==(const ExpectedState&) const = default;
};

std::ostream& operator<<(std::ostream& out, const ExpectedState& expected)
{
    return out << expected.crystals << " crystals, rating " << expected.rating << ", " << expected.purchases
               << " purchases, \"" << expected.nickName << "\" of \"" << expected.guild << '"';
}

// --- a player's day ---

Task<> TakeReward(TestClient& client)
{
    const RewardList reward = {RewardEntry(GoodsType::CRYSTAL, GameConstants::GuildCreateCost)};
    co_await client.cloud.ApplyRewardsAsync(reward, RewardAddType::USER_QUEST);
}

// As the store of the platform delivers it: again and again until it is confirmed.
Task<> Buy(TestClient& client)
{
    const PurchaseReceipt receipt{"GPA.1", "crystals"};
    const bool bGranted = co_await client.cloud.HasReceiptAsync(receipt.transactionId);
    if (!bGranted)
        co_await client.cloud.ApplyRewardsAsync({RewardEntry(GoodsType::CRYSTAL, 500)}, RewardAddType::USER_SHOP, true,
                                                {receipt});
}

Task<> ChooseName(TestClient& client)
{
    const bool bChosen = co_await client.cloud.SetNickNameAsync("Ann", 0);
    EXPECT_TRUE(bChosen);
}

Task<> WinInArena(TestClient& client)
{
    WinMatches(client.player, BattleType::ARENA, 20);
    co_await client.host.SaveAsync();
    co_await client.host.SaveArenaEntryAsync(BattleType::ARENA);
}

Task<> FoundGuild(TestClient& client)
{
    const bool bFounded = co_await client.cloud.Guild().CreateAsync(0, "Owls", "", GuildJoinType::FREE);
    EXPECT_TRUE(bFounded);
}

Task<> Attend(TestClient& client)
{
    co_await client.cloud.Guild().VisitAsync();
    client.player.GuildWar().AddRating(GameConstants::GuildAttendReward);
    co_await client.cloud.Guild().SaveMemberAsync();
    co_await client.cloud.GuildWar().VisitAsync();
    co_await client.cloud.Chat().SendAsync(ChatChannelType::GUILD, "Hoo!");
}

Task<> LeaveGuild(TestClient& client)
{
    co_await client.cloud.Guild().LoadAsync();
    const bool bLeft = co_await client.cloud.Guild().QuitAsync();
    EXPECT_TRUE(bLeft);
}

struct Step
{
    Task<> (*run)(TestClient&);
    void (*expect)(ExpectedState&);
};
constexpr Step Day[] = {
    {TakeReward, [](ExpectedState& expected) { expected.crystals += GameConstants::GuildCreateCost; }},
    {Buy,
     [](ExpectedState& expected) {
         expected.crystals += 500;
         ++expected.purchases;
     }},
    {ChooseName, [](ExpectedState& expected) { expected.nickName = "Ann"; }},
    {WinInArena, [](ExpectedState& expected) { expected.rating += 20; }},
    {FoundGuild,
     [](ExpectedState& expected) {
         expected.crystals -= GameConstants::GuildCreateCost;
         expected.guild = "Owls";
     }},
    {Attend, [](ExpectedState&) {}},
    {LeaveGuild, [](ExpectedState& expected) { expected.guild = ""; }},
};

ExpectedState ReadState(TestClient& client)
{
    Document receipts;
    DocumentDatabase(GetWorldFile(), MakeWorldWithoutBots()).Read([&](DocumentReader& documents) {
        receipts = documents.Get(client.cloud.GetUserDocument("ReceiptID")).data;
    });
    const PlayerProfile& profile = client.player.Profile();
    const std::size_t purchases = std::ranges::count_if(
        receipts, [](const Document::Field& field) { return field.value.As<Document>() != nullptr; });
    return {profile.GetGoods(GoodsType::CRYSTAL), client.player.Dungeons().GetArenaRating(), purchases,
            profile.GetNickName(), client.player.Guild().GetGuildName()};
}

// Time goes by meanwhile: what couldn't be saved is tried again.
template <class T>
bool Succeeds(TestClient& client, Task<T> task)
{
    EXPECT_TRUE(RunFramesUntil([&] {
        Clock::Get().Advance(0.01);
        client.cloud.Tick();
        return task.IsDone();
    }));
    return TestClient::Succeeds(std::move(task));
}

bool SignIn(TestClient& client)
{
    const AccountResult account = Finish(client.cloud.Accounts().SignInAsGuest());
    return Succeeds(client, client.cloud.LoadPlayerAsync(account.userId, LoginType::GUEST, ServerType::KOR1));
}

// False once the day has passed without a fault.
bool RunWithFault(int number)
{
    const TestFolder folder;
    TestClient client(folder.path, "ann");
    client.rules->callsUntilFault = number;
    ExpectedState expected;
    bool isSignedIn = false;
    for (const Step* step = Day; step != std::end(Day) && !testing::Test::HasFailure();) {
        ExpectedState after = expected;
        step->expect(after);
        if (!isSignedIn) {
            isSignedIn = SignIn(client);
            EXPECT_TRUE(RunFramesUntil([&] { return client.host.blockCount == 0; })); // rankings still come in
            isSignedIn &= client.player.IsLoaded();
            // A step may have been done when what followed it failed. Half of it is never there.
            if (isSignedIn && ReadState(client) == after && !(after == expected)) {
                expected = after;
                ++step;
            } else if (isSignedIn) {
                EXPECT_EQ(ReadState(client), expected) << "fault " << number << " in step " << step - Day;
            }
        } else if (Succeeds(client, step->run(client))) {
            expected = after;
            ++step;
        } else {
            EXPECT_TRUE(client.player.IsLoaded()) << "thrown out by fault " << number << " in step " << step - Day;
            client.cloud.Reset();
            isSignedIn = false;
        }
        EXPECT_LE(client.host.errors.size() + client.host.boxes.size(), 1u)
            << "more than one box, fault " << number << " in step " << step - Day;
        EXPECT_EQ(client.host.blockCount, 0);
    }
    EXPECT_EQ(ReadState(client), expected);
    return client.rules->callsUntilFault <= 0 && !testing::Test::HasFailure();
}

TEST(FailingStore, PlayerSeesWhatWasSaved)
{
    Tables().Load(LanguageType::ENG);
    const int stride = GetStressOptions().count ? 1 : 9; // among the tests only some of them
    int number = 1 + static_cast<int>(GetStressOptions().seed) % stride;
    while (RunWithFault(number))
        number += stride;
    EXPECT_GT(number, 40) << "a day is longer than that";
    std::printf("%d faults, one after the other\n", number / stride);
}

} // namespace
} // namespace lantern
