// Into the game and out of it again: what is saved when, what comes back, and what happens when it can't be saved.
#include "../player/WholeDocument.h"
#include "CloudFixture.h"
#include "core/GameDate.h"
#include "core/TextId.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/events/GuideProgress.h"
#include "features/guild/GuildMembership.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/ServerConfig.h"
#include "player/UserStateFlags.h"

#include <semaphore>

namespace lantern {
namespace {

using namespace std::chrono_literals;

using PlayerDocumentTest = CloudFixture;

TEST_F(PlayerDocumentTest, NewPlayersGetADocumentAndThePrologue)
{
    Game game = MakeGame("ann");
    ASSERT_TRUE(game.SignIn(ServerType::EUR1));
    EXPECT_TRUE(game.player.IsLoaded());
    EXPECT_TRUE(game.host.isInLobby);
    EXPECT_EQ(game.host.opened, std::vector{PopupId::UIPopupPrologue});
    EXPECT_TRUE(RunFramesUntil([&] { return game.host.blockCount == 0; }));

    const Document user = Read({"2User_EUR1", game.player.Profile().GetUserId()});
    EXPECT_EQ(user.Get<std::string>("AAUID", ""), game.player.Profile().GetUserId());
    EXPECT_EQ(user.GetMap("AAUserData").Get<std::int64_t>("GameStartDay", 0), 20261225);
    EXPECT_EQ(user.GetMap("AAUserData").Get<std::string>("zzLoginType", ""), "GUEST");
}

TEST_F(PlayerDocumentTest, EverythingComesBackAfterARestart)
{
    Document saved;
    {
        Game game = MakeGame("ann");
        ASSERT_TRUE(game.SignIn());
        saved = MakeChangedDocument(game.player);
        LoadPlayer(game.player, saved);
        // What only others can give him, and the rules look at.
        for (const char* part : {"AAUserData", "Dungeon", "Guild"})
            Write(game.cloud.GetUserDocument(), {{part, saved.GetMap(part)}});
        Finish(game.cloud.SaveAsync(UserParts::All()));
    }
    Game game = MakeGame("ann");
    Document loaded;
    game.host.onEnterLobby = [&] { loaded = WritePlayer(game.player); };
    ASSERT_TRUE(game.SignIn());
    EXPECT_EQ(FindDifference(saved, loaded), "");
    EXPECT_GT(loaded.Size(), 40u);
}

// What a known player finds, by what stood in the document.
TEST_F(PlayerDocumentTest, KnownPlayersGoOnWhereTheyWere)
{
    std::string user;
    const auto change = [&](std::function<void(Game&)> work) {
        Game game = MakeGame("ann");
        ASSERT_TRUE(game.SignIn());
        user = game.player.Profile().GetUserId();
        game.player.Guide().SetHide(true);
        work(game);
        Finish(game.cloud.SaveAsync(UserParts::All()));
    };
    const auto& now = Clock::Get();

    change([](Game& game) {
        WinMatches(game.player, BattleType::ARENA, 100);
        game.player.Dungeons().SetDoingArena(true);
        game.player.Dungeons().SetDoingArenaGlobal(true);
        game.player.Guild().SetDoingGuildWarBattle(true);
        game.player.StateFlags().SetResetUpdate(56);
        game.player.ShopPurchases().SetBuyCount(51010, 2);
    });
    Write({"2User", user}, {{"Guide", Document{{"ID", 81005}}}});
    Clock::Get().SetUtcNow(now.GetUtcNow() + std::chrono::seconds(59));
    {
        Game game = MakeGame("ann");
        ASSERT_TRUE(game.SignIn());
        EXPECT_EQ(game.player.Dungeons().GetArenaRating(), 65) << "a battle that was abandoned is lost";
        EXPECT_EQ(game.player.Dungeons().GetArenaLose(), 2);
        EXPECT_EQ(game.player.Profile().GetGoods(GoodsType::GUILD_DUNGEON_WAR_TICKET), 0);
        EXPECT_EQ(game.player.ShopPurchases().GetBuyCount(51010), 0) << "reset once for a new release";
        EXPECT_EQ(std::ranges::count(game.host.opened, PopupId::UIPopupOfflineReward), 0);
        game.player.ShopPurchases().SetBuyCount(51010, 1);
        Finish(game.cloud.SaveAsync(UserPart::SHOP));
    }
    Clock::Get().SetUtcNow(now.GetUtcNow() + std::chrono::seconds(60));
    Game game = MakeGame("ann");
    ASSERT_TRUE(game.SignIn());
    EXPECT_EQ(game.player.Dungeons().GetArenaRating(), 65);
    EXPECT_EQ(game.player.ShopPurchases().GetBuyCount(51010), 1);
    EXPECT_EQ(std::ranges::count(game.host.opened, PopupId::UIPopupOfflineReward), 1) << "a minute away";
}

TEST_F(PlayerDocumentTest, ClosedAccountsStayOutside)
{
    std::string user;
    {
        Game game = MakeGame("ann");
        ASSERT_TRUE(game.SignIn());
        user = game.player.Profile().GetUserId();
    }
    const Document marks[] = {{{"Block", true}}, {{"Block", false}}, {{"Block", DeleteField}, {"block", 1}}};
    for (const Document& mark : marks) {
        Write({"2User", user}, mark);
        for (const ServerType server : {ServerType::KOR1, ServerType::EUR1}) { // he is new on the second one
            Game game = MakeGame("ann");
            EXPECT_FALSE(game.SignIn(server));
            EXPECT_FALSE(game.player.IsLoaded());
            EXPECT_FALSE(game.host.isInLobby);
            EXPECT_TRUE(game.host.errors.empty());
            EXPECT_EQ(game.host.boxes.size(), mark.Get("Block", false) ? 1u : 0u);
        }
    }
}

TEST_F(PlayerDocumentTest, SigningInTwiceEndsTheEarlierGame)
{
    Game first = MakeGame("ann");
    ASSERT_TRUE(first.SignIn());
    Game elsewhere = MakeGame("ann");
    ASSERT_TRUE(elsewhere.SignIn(ServerType::KOR2));
    Game second = MakeGame("ann");
    const AccountResult account = Finish(second.cloud.Accounts().SignInAsGuest());
    Task<> load = second.cloud.LoadPlayerAsync(account.userId, LoginType::GUEST, ServerType::KOR1);
    EXPECT_TRUE(RunFramesUntil([&] { return !first.host.boxes.empty(); }));
    EXPECT_EQ(first.host.boxes, std::vector{GetText(TextId::SignedInElsewhere)});
    EXPECT_FALSE(first.player.IsLoaded());
    EXPECT_TRUE(elsewhere.player.IsLoaded()) << "another server is another game";
}

// The later game has read the player's document by then: its next save would undo the goods, but not the receipt.
TEST_F(PlayerDocumentTest, AGameThatWasReplacedWritesNothingMore)
{
    Game game = MakeGame("ann");
    ASSERT_TRUE(game.SignIn());
    const DocumentReference receipts = game.cloud.GetUserDocument("ReceiptID");
    Write(game.cloud.GetUserDocument("DeviceID"), {{"DeviceID", "of another game"}});
    EXPECT_FALSE(Game::Succeeds(game.cloud.ApplyRewardsAsync({RewardEntry(GoodsType::CRYSTAL, 500)},
                                                             RewardAddType::USER_SHOP, true, {{"1234"}})));
    EXPECT_FALSE(Read(receipts).Has("1234"));
    EXPECT_EQ(game.host.boxes, std::vector{GetText(TextId::SignedInElsewhere)});
    EXPECT_EQ(game.host.errors.size(), 0u);
}

TEST_F(PlayerDocumentTest, OperatorsSayWhoMayPlay)
{
    struct Case
    {
        Document login;
        std::string box;
        std::size_t switches = 0;
        bool bReview = false;
    };
    const std::string closed = GetText(TextId::GameMaintenance) + "\nback soon";
    const Case cases[] = {
        {{{"Google", "1.0.0"}}, ""},
        {{{"Google", "0.10.0"}, {"Review", "1.0.0"}}, "", 0, true},
        {{{"Google", "1.0.1"}, {"Review", "1.0.1"}}, GetText(TextId::UpdateRequired)},
        {{{"Google", DeleteField}}, GetText(TextId::UpdateRequired)},
        {{{"Google", "1.0.0"}, {"ServerBlock", Document{{"Chat", "x"}, {"Guild", ""}, {"Rubbish", ""}}}}, "", 2},
        {{{"Google", "newest"}, {"ServerBlock", Document{{"Game", "back soon"}}}}, closed, 3},
    };
    Game game = MakeGame("ann");
    for (const Case& test : cases) {
        Write({"1Login", "Data"}, test.login);
        game.host.boxes.clear();
        EXPECT_EQ(Game::Succeeds(game.cloud.CheckVersionAsync()), test.box.empty());
        EXPECT_EQ(game.host.boxes, test.box.empty() ? std::vector<std::string>() : std::vector{test.box});
        std::size_t switches = 0;
        for (const ServerConfigKind kind : EnumMembers<ServerConfigKind>())
            switches += game.player.ServerConfig().Has(kind);
        EXPECT_EQ(switches, test.switches);
        EXPECT_EQ(game.player.ServerConfig().IsReview(), test.bReview);
    }
    EXPECT_TRUE(game.host.errors.empty());
    Write({"1Login", "Data"}, {{"ServerBlock", DeleteField}});
    EXPECT_FALSE(Game::Succeeds(game.cloud.CheckVersionAsync()));
    EXPECT_EQ(game.host.errors, std::vector{NetworkErrorKind::DBCheckVersion});
}

// --- saving ---

TEST_F(PlayerDocumentTest, DelayedSavesGoTogether)
{
    DelayedSaves saves;
    saves.Reset();
    saves.Schedule(SaveKind::CHAR, 1);
    EXPECT_EQ(saves.Tick(0.5), UserParts());
    saves.Schedule(SaveKind::CHAR, 1); // another tap
    EXPECT_EQ(saves.Tick(0.75), UserParts());
    EXPECT_EQ(saves.Tick(0.5), UserPart::CHARACTERS);
    EXPECT_EQ(saves.Tick(2), UserParts()) << "only once";

    saves.Schedule(SaveKind::DUNGEON, 1);
    saves.Schedule(SaveKind::FIGURE, 1);
    EXPECT_EQ(saves.TakePending(UserPart::COSTUMES), GetSavedParts(SaveKind::DUNGEON) | UserPart::COSTUMES);
    EXPECT_EQ(saves.Tick(1100), UserParts());
    EXPECT_EQ(saves.Tick(90), UserParts()) << "quests were saved with the dungeons";
    EXPECT_EQ(saves.Tick(20), GetSavedParts(SaveKind::QUEST)) << "everything, every twenty minutes";
}

// A box says so, and the game goes on with what the player has.
TEST_F(PlayerDocumentTest, WhatCantBeSavedWaitsUntilItCan)
{
    Game game = MakeGame("ann");
    ASSERT_TRUE(game.SignIn());
    const DocumentReference document = game.cloud.GetUserDocument();
    const DocumentReference receipts = game.cloud.GetUserDocument("ReceiptID");
    const auto readGold = [&] { return Read(document).GetMap("AAUserData").Get("GOLD", 0.0); };
    const auto goOn = [&](double seconds) {
        Clock::Get().Advance(seconds);
        game.cloud.Tick();
    };
    game.player.Profile().SetGoods(GoodsType::GOLD, 100);
    Finish(game.cloud.SaveAsync({}));

    game.rules->callsUntilFault = 1;
    const Task<RewardList> purchase =
        game.cloud.ApplyRewardsAsync({RewardEntry(GoodsType::GOLD, 900)}, RewardAddType::USER_SHOP, true, {{"1234"}});
    EXPECT_TRUE(RunFramesUntil([&] { return game.host.blockCount == 0; }));
    EXPECT_EQ(game.host.boxes, std::vector{GetText(TextId::NoAnswer)});
    EXPECT_TRUE(game.host.errors.empty() && game.player.IsLoaded()) << "he stays in his game";
    EXPECT_TRUE(game.host.shown.empty()) << "nothing that was paid for is shown as received";
    EXPECT_EQ(readGold(), 100);

    game.rules->callsUntilFault = 1; // again, where nobody waits for it
    goOn(6);
    EXPECT_TRUE(RunFramesUntil([&] { return game.rules->callsUntilFault == 0; }));
    EXPECT_EQ(game.host.boxes.size(), 1u);
    Scheduler::Get().WaitForWork();
    EXPECT_TRUE(RunFramesUntil([&] {
        goOn(6);
        return readGold() == 1000;
    }));
    EXPECT_TRUE(Read(receipts).Has("1234")) << "goods and receipts stay together";
    EXPECT_TRUE(Read(document).Has("Shop"));
    EXPECT_TRUE(RunFramesUntil([&] {
        goOn(1);
        return purchase.IsDone();
    }));
    EXPECT_EQ(game.host.shown.size(), 1u) << "now it is";
    EXPECT_TRUE(RunFramesUntil([&] { return !game.cloud.Saves().IsStalled(); }));
}

// The store is silent. Whoever waits under the overlay is let go, and what he did comes to its end when it speaks
// again.
TEST_F(PlayerDocumentTest, NobodyWaitsForEver)
{
    Game game = MakeGame("ann");
    ASSERT_TRUE(game.SignIn());
    ASSERT_TRUE(RunFramesUntil([&] { return game.host.blockCount == 0; }));
    std::binary_semaphore silence(0);
    game.rules->fail = [&] { silence.acquire(); };
    game.rules->callsUntilFault = 1;
    game.player.Profile().SetGoods(GoodsType::GOLD, 50);
    const Task<> save = game.cloud.SaveAsync({});
    auto look = game.cloud.GetUserChatInfoAsync(game.player.Profile().GetUserId(), ServerType::NONE);
    Clock::Get().Advance(4);
    EXPECT_TRUE(game.cloud.Saves().IsStalled());
    EXPECT_EQ(game.host.blockCount, 2);
    game.cloud.Requests().HandleTimeout();
    EXPECT_FALSE(Game::Succeeds(std::move(look)));
    EXPECT_FALSE(save.IsDone());
    EXPECT_EQ(game.host.blockCount, 0);
    EXPECT_EQ(game.host.boxes, std::vector{GetText(TextId::NoAnswer)});
    EXPECT_TRUE(game.player.IsLoaded());

    silence.release();
    EXPECT_TRUE(RunFramesUntil([&] { return save.IsDone(); }));
    EXPECT_EQ(Read(game.cloud.GetUserDocument()).GetMap("AAUserData").Get("GOLD", 0.0), 50);
}

// It answers, and falls silent once more while he still reads that it was.
TEST_F(PlayerDocumentTest, AWorldThatAnswersIsNoLongerCalledSilent)
{
    Game game = MakeGame("ann");
    ASSERT_TRUE(game.SignIn());
    double time = 0;
    const auto waitUntil = [&time](auto isDone) {
        return RunFramesUntil([&] {
            Scheduler::Get().Tick(0, time += 10);
            return isDone();
        });
    };
    game.cloud.Requests().ShowOutageMessage();
    ASSERT_TRUE(waitUntil([&] { return !game.cloud.Saves().IsStalled(); }));
    game.cloud.Requests().ShowOutageMessage();
    EXPECT_TRUE(waitUntil([&] { return !game.cloud.Requests().IsOutageShown(); }));
    EXPECT_FALSE(game.cloud.Saves().IsStalled()) << "he could draw nothing";
}

// His own document waits for another save, and what others see of him must not come before it.
TEST_F(PlayerDocumentTest, ADuelThatWasWonInASilenceCounts)
{
    Game game = MakeGame("ann");
    ASSERT_TRUE(game.SignIn());
    std::binary_semaphore silence(0);
    game.rules->fail = [&] { silence.acquire(); };
    game.rules->callsUntilFault = 1;
    const Task<> save = game.cloud.SaveAsync({}, false);
    Clock::Get().Advance(4);
    WinMatches(game.player, BattleType::ARENA, 30);
    game.host.SaveWithTimeoutAsync(GetSavedParts(SaveKind::DUNGEON)).Forget();
    game.host.SaveArenaEntryAsync(BattleType::ARENA).Forget();
    const double rating = game.player.Dungeons().GetArenaRating();
    const DocumentReference entry = game.cloud.Arena().GetOwnDocument(BattleType::ARENA);
    silence.release();
    EXPECT_TRUE(RunFramesUntil([&] { return !game.player.IsLoaded() || Read(entry).Get("2Rating", 0.0) == rating; }));
    EXPECT_TRUE(game.player.IsLoaded()) << "he stays in his game";
}

TEST_F(PlayerDocumentTest, WordsThatNobodyHeardWaitForTheNextStart)
{
    {
        Game game = MakeGame("ann");
        ASSERT_TRUE(game.SignIn());
        game.cloud.Chat().Subscribe(ChatChannelType::WORLD);
        game.rules->fail = [rules = game.rules.get()] {
            rules->callsUntilFault = 1; // the next one fails too
            throw StoreError("nobody answers");
        };
        game.rules->callsUntilFault = 1;
        for (const char* line : {"Hear", "me"})
            game.cloud.Chat().SendAsync(ChatChannelType::WORLD, line).Forget();
        EXPECT_EQ(game.cloud.Chat().TakeUnsentText(), "") << "they may still be heard";
    }
    Game game = MakeGame("ann");
    ASSERT_TRUE(game.SignIn());
    EXPECT_EQ(game.cloud.Chat().TakeUnsentText(), "Hear me");
    EXPECT_EQ(game.cloud.Chat().TakeUnsentText(), "");
}

// The operators may ask everybody to leave, and a session may end for other reasons.
TEST_F(PlayerDocumentTest, TheEndOfASessionSavesIt)
{
    Game game = MakeGame("ann");
    ASSERT_TRUE(game.SignIn());
    const DocumentReference document = game.cloud.GetUserDocument();
    game.player.Profile().SetGoods(GoodsType::GOLD, 50);
    game.cloud.Reset();
    EXPECT_FALSE(Game::Succeeds(game.cloud.SaveAsync(UserPart::CHARACTERS))) << "nobody plays";
    Scheduler::Get().WaitForWork();
    EXPECT_EQ(Read(document).GetMap("AAUserData").Get("GOLD", 0.0), 50);
}

// However the game ends, and whatever is saved before: what the party earned is there until it is taken.
TEST_F(PlayerDocumentTest, AnAbsenceIsPaidOnceAndNeverLost)
{
    const auto pass = [](std::chrono::seconds time) { Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + time); };
    const auto getAway = [](Game& game) { return GameUtil::GetServerTimeSeconds() - game.player.GetTimeStamp(); };
    std::string user;
    {
        Game game = MakeGame("ann");
        ASSERT_TRUE(game.SignIn());
        user = game.player.Profile().GetUserId();
        game.player.Dungeons().SetDoingArena(true);
        Finish(game.cloud.SaveAsync(UserParts::All()));
    }
    Write({"2User", user}, {{"Guide", Document{{"ID", 81005}}}}); // has something to say
    pass(20h);
    {
        Game game = MakeGame("ann");
        ASSERT_TRUE(game.SignIn()); // saves the battle that was abandoned
        EXPECT_EQ(game.host.opened, (std::vector{PopupId::UIPopupOfflineReward, PopupId::UIPopupGuide}));
        Finish(game.cloud.SaveAsync(UserParts::All()));
    }
    pass(5s);
    {
        Game game = MakeGame("ann");
        ASSERT_TRUE(game.SignIn());
        EXPECT_EQ(getAway(game), 20 * 3600 + 5);
        game.player.ClearOfflineTime();
        Finish(game.cloud.ApplyRewardsAsync({RewardEntry(GoodsType::GOLD, 1)}, RewardAddType::USER_QUEST));
    }
    pass(59s);
    Game game = MakeGame("ann");
    ASSERT_TRUE(game.SignIn());
    EXPECT_EQ(std::ranges::count(game.host.opened, PopupId::UIPopupOfflineReward), 0);
}

TEST_F(PlayerDocumentTest, ADocumentThatCantBeReadLeadsBackToTheTitle)
{
    std::string user;
    {
        Game game = MakeGame("ann");
        ASSERT_TRUE(game.SignIn());
        user = game.player.Profile().GetUserId();
    }
    Write({"2User", user}, {{"AAUserData", Document{{"ProfileID", DeleteField}}}});
    Game game = MakeGame("ann");
    EXPECT_FALSE(game.SignIn());
    EXPECT_EQ(game.host.errors, std::vector{NetworkErrorKind::DBUserShapshot});
    EXPECT_FALSE(game.host.isInLobby);
    EXPECT_EQ(game.host.blockCount, 0);
}

TEST_F(PlayerDocumentTest, RewardsAreSavedWithTheirClaim)
{
    Game game = MakeGame("ann");
    ASSERT_TRUE(game.SignIn());
    const RewardList rewards = {RewardEntry(GoodsType::CRYSTAL, 100), RewardEntry(GoodsType::CRYSTAL, 250)};
    const RewardList got = Finish(game.cloud.ApplyRewardsAsync(rewards, RewardAddType::USER_NOTICE));
    EXPECT_EQ(got, RewardList{RewardEntry(GoodsType::CRYSTAL, 350)});
    ASSERT_EQ(game.host.shown.size(), 1u);
    EXPECT_EQ(game.host.shown.front(), got);
    const Document user = Read(game.cloud.GetUserDocument());
    EXPECT_EQ(user.GetMap("AAUserData").Get("CRYSTAL", 0.0), 350);
    EXPECT_TRUE(user.Has("Notice"));
    EXPECT_FALSE(user.Has("Char"));
}

TEST_F(PlayerDocumentTest, PurchasesAreGrantedOnce)
{
    Game game = MakeGame("ann");
    ASSERT_TRUE(game.SignIn());
    const DocumentReference receipts = game.cloud.GetUserDocument("ReceiptID");
    const PurchaseReceipt receipt{"GPA.1234", "crystal_1", "Debian", "2026/12/25 10:15:00"};
    const RewardList crystals = {RewardEntry(GoodsType::CRYSTAL, 500)};
    EXPECT_FALSE(Finish(game.cloud.HasReceiptAsync("GPA.1234")));
    Finish(game.cloud.ApplyRewardsAsync(crystals, RewardAddType::USER_SHOP, true, {receipt}));
    Finish(game.cloud.ApplyRewardsAsync({}, RewardAddType::USER_SHOP, false, {{"5678"}})); // paid for bad luck
    EXPECT_TRUE(Finish(game.cloud.HasReceiptAsync("GPA.1234")));
    EXPECT_EQ(Read(receipts).GetMap("1234").Get<std::string>("ProductID", ""), "crystal_1");
    EXPECT_TRUE(Read(receipts).Has("5678"));

    // Whoever doesn't ask first is stopped.
    EXPECT_FALSE(Game::Succeeds(game.cloud.ApplyRewardsAsync(crystals, RewardAddType::USER_SHOP, true, {receipt})));
    EXPECT_EQ(game.host.errors, std::vector{NetworkErrorKind::DBSetReceipt});
    ASSERT_TRUE(game.SignIn());
    EXPECT_EQ(game.player.Profile().GetGoods(GoodsType::CRYSTAL), 500);
}

TEST_F(PlayerDocumentTest, NickNamesCostMileageAndBelongToOne)
{
    Game ann = MakeGame("ann");
    Game bob = MakeGame("bob");
    ASSERT_TRUE(ann.SignIn(ServerType::EUR1));
    ASSERT_TRUE(bob.SignIn());
    EXPECT_TRUE(Finish(ann.cloud.SetNickNameAsync("Größe", 0)));
    bob.player.Profile().SetGoods(GoodsType::MILEAGE, 700);
    EXPECT_FALSE(Finish(bob.cloud.SetNickNameAsync("GRößE", 500)));
    EXPECT_EQ(bob.host.boxes, std::vector{GetText(TextId::NicknameTaken)});
    EXPECT_EQ(bob.player.Profile().GetGoods(GoodsType::MILEAGE), 700);
    EXPECT_TRUE(Finish(bob.cloud.SetNickNameAsync("Bob", 500)));
    EXPECT_FALSE(Finish(bob.cloud.SetNickNameAsync("BOB", 99))); // taken by himself
    EXPECT_EQ(bob.host.boxes, std::vector(2, GetText(TextId::NicknameTaken)));

    const Document user = Read(bob.cloud.GetUserDocument());
    EXPECT_EQ(user.GetMap("AAUserData").Get<std::string>("NickName", ""), "Bob");
    EXPECT_EQ(user.GetMap("AAUserData").Get("MILEAGE", 0.0), 200);
    EXPECT_EQ(user.GetMap("Shop").GetMap("50210").Get<std::int64_t>("Value", 0), 1);
    EXPECT_EQ(Read({"3NickName", bob.player.Profile().GetUserId()}).Get<std::string>("NickName", ""), "bob");

    // Both ask for a name that is free. One gets it, the other keeps what he had.
    ann.player.Profile().SetGoods(GoodsType::MILEAGE, 500);
    Task<bool> annOwl = ann.cloud.SetNickNameAsync("Owl", 500);
    Task<bool> bobOwl = bob.cloud.SetNickNameAsync("Owl", 200);
    Scheduler::Get().WaitForWork();
    const bool bAnn = Finish(std::move(annOwl));
    EXPECT_NE(bAnn, Finish(std::move(bobOwl)));
    Game& loser = bAnn ? bob : ann;
    EXPECT_EQ(loser.host.boxes.back(), GetText(TextId::NicknameTaken));
    EXPECT_EQ(loser.player.Profile().GetNickName(), bAnn ? "Bob" : "Größe");
    EXPECT_EQ(loser.player.Profile().GetGoods(GoodsType::MILEAGE), bAnn ? 200 : 500);
    EXPECT_TRUE(loser.host.errors.empty());
}

} // namespace
} // namespace lantern
