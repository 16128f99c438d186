// The store fails at each look at it in turn, while a player does everything that is saved. Each time there is one box
// at most, and he has what he had before or what he wanted, never half of it. That is what he finds when he comes
// again.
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

// What the player knows that he has, since he was told so.
struct Knowledge
{
    double crystals = 0;
    double rating = 0;
    std::size_t purchases = 0;
    std::string nickName{GameConstants::DefaultNickName};
    std::string guild = "";

    bool operator==(const Knowledge&) const = default;
};

std::ostream& operator<<(std::ostream& out, const Knowledge& known)
{
    return out << known.crystals << " crystals, rating " << known.rating << ", " << known.purchases << " purchases, \""
               << known.nickName << "\" of \"" << known.guild << '"';
}

// --- a player's day ---

Task<> TakeReward(Game& game)
{
    const RewardList reward = {RewardEntry(GoodsType::CRYSTAL, GameConstants::GuildCreateCost)};
    co_await game.cloud.ApplyRewardsAsync(reward, RewardAddType::USER_QUEST);
}

// As the store of the platform delivers it: again and again until it is confirmed.
Task<> Buy(Game& game)
{
    const PurchaseReceipt receipt{"GPA.1", "crystals"};
    const bool bGranted = co_await game.cloud.HasReceiptAsync(receipt.transactionId);
    if (!bGranted)
        co_await game.cloud.ApplyRewardsAsync({RewardEntry(GoodsType::CRYSTAL, 500)}, RewardAddType::USER_SHOP, true,
                                              {receipt});
}

Task<> ChooseName(Game& game)
{
    const bool bChosen = co_await game.cloud.SetNickNameAsync("Ann", 0);
    EXPECT_TRUE(bChosen);
}

Task<> WinInArena(Game& game)
{
    WinMatches(game.player, BattleType::ARENA, 20);
    co_await game.host.SaveAsync(GetSavedParts(SaveKind::DUNGEON));
    co_await game.host.SaveArenaEntryAsync(BattleType::ARENA);
}

Task<> FoundGuild(Game& game)
{
    const bool bFounded = co_await game.cloud.Guild().CreateAsync(0, "Owls", "", GuildJoinType::FREE);
    EXPECT_TRUE(bFounded);
}

Task<> Attend(Game& game)
{
    co_await game.cloud.Guild().VisitAsync();
    game.player.GuildWar().AddRating(GameConstants::GuildAttendReward);
    co_await game.cloud.Guild().SaveMemberAsync();
    co_await game.cloud.GuildWar().VisitAsync();
    co_await game.cloud.Chat().SendAsync(ChatChannelType::GUILD, "Hoo!");
}

Task<> LeaveGuild(Game& game)
{
    co_await game.cloud.Guild().LoadAsync();
    const bool bLeft = co_await game.cloud.Guild().QuitAsync();
    EXPECT_TRUE(bLeft);
}

struct Step
{
    Task<> (*run)(Game&);
    void (*learn)(Knowledge&);
};
constexpr Step Day[] = {
    {TakeReward, [](Knowledge& known) { known.crystals += GameConstants::GuildCreateCost; }},
    {Buy,
     [](Knowledge& known) {
         known.crystals += 500;
         ++known.purchases;
     }},
    {ChooseName, [](Knowledge& known) { known.nickName = "Ann"; }},
    {WinInArena, [](Knowledge& known) { known.rating += 20; }},
    {FoundGuild,
     [](Knowledge& known) {
         known.crystals -= GameConstants::GuildCreateCost;
         known.guild = "Owls";
     }},
    {Attend, [](Knowledge&) {}},
    {LeaveGuild, [](Knowledge& known) { known.guild = ""; }},
};

Knowledge Look(Game& game)
{
    Document receipts;
    DocumentDatabase(GetWorldFile(), MakeWorldWithoutBots()).Read([&](DocumentReader& documents) {
        receipts = documents.Get(game.cloud.GetUserDocument("ReceiptID")).data;
    });
    const PlayerProfile& profile = game.player.Profile();
    const std::size_t purchases = std::ranges::count_if(
        receipts, [](const Document::Field& field) { return field.value.As<Document>() != nullptr; });
    return {profile.GetGoods(GoodsType::CRYSTAL), game.player.Dungeons().GetArenaRating(), purchases,
            profile.GetNickName(), game.player.Guild().GetGuildName()};
}

// Time goes by meanwhile: what couldn't be saved is tried again.
template <class T>
bool Succeeds(Game& game, Task<T> task)
{
    EXPECT_TRUE(RunFramesUntil([&] {
        Clock::Get().Advance(0.01);
        game.cloud.Tick();
        return task.IsDone();
    }));
    return Game::Succeeds(std::move(task));
}

bool SignIn(Game& game)
{
    const AccountResult account = Finish(game.cloud.Accounts().SignInAsGuest());
    return Succeeds(game, game.cloud.LoadPlayerAsync(account.userId, LoginType::GUEST, ServerType::KOR1));
}

// False once the day has passed without a fault.
bool LiveThroughFault(int number)
{
    const TestFolder folder;
    Game game(folder.path, "ann");
    game.rules->callsUntilFault = number;
    Knowledge known;
    bool isSignedIn = false;
    for (const Step* step = Day; step != std::end(Day) && !testing::Test::HasFailure();) {
        Knowledge after = known;
        step->learn(after);
        if (!isSignedIn) {
            isSignedIn = SignIn(game);
            EXPECT_TRUE(RunFramesUntil([&] { return game.host.blockCount == 0; })); // rankings still come in
            isSignedIn &= game.player.IsLoaded();
            // A step may have been done when what followed it failed. Half of it is never there.
            if (isSignedIn && Look(game) == after && !(after == known)) {
                known = after;
                ++step;
            } else if (isSignedIn) {
                EXPECT_EQ(Look(game), known) << "fault " << number << " in step " << step - Day;
            }
        } else if (Succeeds(game, step->run(game))) {
            known = after;
            ++step;
        } else {
            EXPECT_TRUE(game.player.IsLoaded()) << "thrown out by fault " << number << " in step " << step - Day;
            game.cloud.Reset();
            isSignedIn = false;
        }
        EXPECT_LE(game.host.errors.size() + game.host.boxes.size(), 1u)
            << "more than one box, fault " << number << " in step " << step - Day;
        EXPECT_EQ(game.host.blockCount, 0);
    }
    EXPECT_EQ(Look(game), known);
    return game.rules->callsUntilFault <= 0 && !testing::Test::HasFailure();
}

TEST(FailingStore, TellsThePlayerTheTruth)
{
    Tables().Load(LanguageType::ENG);
    const int stride = GetStressOptions().count ? 1 : 9; // among the tests only some of them
    int number = 1 + static_cast<int>(GetStressOptions().seed) % stride;
    while (LiveThroughFault(number))
        number += stride;
    EXPECT_GT(number, 40) << "a day is longer than that";
    std::printf("%d faults, one after the other\n", number / stride);
}

} // namespace
} // namespace lantern
