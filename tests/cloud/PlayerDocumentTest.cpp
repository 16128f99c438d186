// Loading and saving a player: what is saved when, what is restored, and what happens when a save fails.
#include "../player/DocumentDifferences.h"
#include "CloudFixture.h"
#include "core/GameDate.h"
#include "core/TextId.h"
#include "core/Version.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/events/GuideProgress.h"
#include "features/guild/GuildMembership.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/ServerConfig.h"
#include "player/UserStateFlags.h"
#include "tables/GameText.h"

#include <semaphore>

namespace lantern {
namespace {

using namespace std::chrono_literals;

using PlayerDocumentTest = CloudFixture;

TEST_F(PlayerDocumentTest, NewPlayersGetADocumentAndThePrologue)
{
    TestClient client = MakeClient("ann");
    ASSERT_TRUE(client.SignIn(ServerType::EUR1));
    EXPECT_TRUE(client.player.IsLoaded());
    EXPECT_TRUE(client.host.isInLobby);
    EXPECT_EQ(client.host.opened, std::vector{PopupId::UIPopupPrologue});
    EXPECT_TRUE(RunFramesUntil([&] { return client.host.blockCount == 0; }));

    const Document user = Read({"2User_EUR1", client.player.Profile().GetUserId()});
    EXPECT_EQ(user.Get<std::string>("AAUID", ""), client.player.Profile().GetUserId());
    EXPECT_EQ(user.GetMap("AAUserData").Get<std::int64_t>("GameStartDay", 0), 20261225);
    EXPECT_EQ(user.GetMap("AAUserData").Get<std::string>("zzLoginType", ""), "GUEST");
}

TEST_F(PlayerDocumentTest, AllRecordsAreRestoredAfterRestart)
{
    Document saved;
    {
        TestClient client = MakeClient("ann");
        ASSERT_TRUE(client.SignIn());
        saved = MakeChangedDocument(client.player);
        LoadPlayer(client.player, saved);
        // The access rules refuse these values from the player.
        for (const char* part : {"AAUserData", "Dungeon", "Guild"})
            Write(client.cloud.GetUserDocument(), {{part, saved.GetMap(part)}});
        Finish(client.cloud.SaveAsync());
    }
    TestClient client = MakeClient("ann");
    Document loaded;
    client.host.onEnterLobby = [&] { loaded = WritePlayer(client.player); };
    ASSERT_TRUE(client.SignIn());
    EXPECT_EQ(FindDifference(saved, loaded), "");
    EXPECT_GT(loaded.Size(), 40u);
}

// What a returning player finds, depending on the saved document.
TEST_F(PlayerDocumentTest, SignInSettlesAbandonedBattles)
{
    std::string user;
    const auto change = [&](std::function<void(TestClient&)> work) {
        TestClient client = MakeClient("ann");
        ASSERT_TRUE(client.SignIn());
        user = client.player.Profile().GetUserId();
        client.player.Guide().SetHide(true);
        work(client);
        Finish(client.cloud.SaveAsync());
    };
    const auto& now = Clock::Get();

    change([](TestClient& client) {
        for (const BattleType arena : {BattleType::ARENA, BattleType::ARENA_GLOBAL}) {
            WinMatches(client.player, arena, 100);
            Finish(client.cloud.Arena().SaveAsync(arena, false));
        }
        client.player.Dungeons().SetDoingArena(true);
        client.player.Dungeons().SetDoingArenaGlobal(true);
        client.player.Guild().SetDoingGuildWarBattle(true);
        client.player.StateFlags().SetResetUpdate(56);
        client.player.ShopPurchases().SetBuyCount(51010, 2);
    });
    Write({"2User", user}, {{"Guide", Document{{"ID", 81005}}}});
    Clock::Get().SetUtcNow(now.GetUtcNow() + std::chrono::seconds(59));
    {
        TestClient client = MakeClient("ann");
        ASSERT_TRUE(client.SignIn());
        EXPECT_EQ(client.player.Dungeons().GetArenaRating(), 65) << "a battle that was abandoned is lost";
        EXPECT_EQ(client.player.Dungeons().GetArenaLose(), 2);
        for (const BattleType arena : {BattleType::ARENA, BattleType::ARENA_GLOBAL}) {
            const DocumentReference entry = client.cloud.Arena().GetOwnDocument(arena);
            EXPECT_TRUE(RunFramesUntil([&] { return Read(entry).Get("2Rating", 0.0) == 65; })) << "for the ranking";
        }
        EXPECT_EQ(client.player.Profile().GetGoods(GoodsType::GUILD_DUNGEON_WAR_TICKET), 0);
        EXPECT_EQ(client.player.ShopPurchases().GetBuyCount(51010), 0) << "reset once for a new release";
        EXPECT_EQ(std::ranges::count(client.host.opened, PopupId::UIPopupOfflineReward), 0);
        client.player.ShopPurchases().SetBuyCount(51010, 1);
        Finish(client.cloud.SaveAsync());
    }
    Clock::Get().SetUtcNow(now.GetUtcNow() + std::chrono::seconds(60));
    TestClient client = MakeClient("ann");
    ASSERT_TRUE(client.SignIn());
    EXPECT_EQ(client.player.Dungeons().GetArenaRating(), 65);
    EXPECT_EQ(client.player.ShopPurchases().GetBuyCount(51010), 1);
    EXPECT_EQ(std::ranges::count(client.host.opened, PopupId::UIPopupOfflineReward), 1) << "a minute away";
}

TEST_F(PlayerDocumentTest, BlockedAccountsCannotEnter)
{
    std::string user;
    {
        TestClient client = MakeClient("ann");
        ASSERT_TRUE(client.SignIn());
        user = client.player.Profile().GetUserId();
    }
    const Document marks[] = {{{"Block", true}}, {{"Block", false}}, {{"Block", DeleteField}, {"block", 1}}};
    for (const Document& mark : marks) {
        Write({"2User", user}, mark);
        for (const ServerType server : {ServerType::KOR1, ServerType::EUR1}) { // the player is new on the second one
            TestClient client = MakeClient("ann");
            EXPECT_FALSE(client.SignIn(server));
            EXPECT_FALSE(client.player.IsLoaded());
            EXPECT_FALSE(client.host.isInLobby);
            EXPECT_TRUE(client.host.errors.empty());
            EXPECT_EQ(client.host.boxes.size(), mark.Get("Block", false) ? 1u : 0u);
        }
    }
}

TEST_F(PlayerDocumentTest, SecondSignInEndsFirstSession)
{
    TestClient first = MakeClient("ann");
    ASSERT_TRUE(first.SignIn());
    TestClient elsewhere = MakeClient("ann");
    ASSERT_TRUE(elsewhere.SignIn(ServerType::KOR2));
    TestClient second = MakeClient("ann");
    const AccountResult account = Finish(second.cloud.Accounts().SignInAsGuest());
    Task<> load = second.cloud.LoadPlayerAsync(account.userId, LoginType::GUEST, ServerType::KOR1);
    EXPECT_TRUE(RunFramesUntil([&] { return !first.host.boxes.empty(); }));
    EXPECT_EQ(first.host.boxes, std::vector{GetText(TextId::SignedInElsewhere)});
    EXPECT_FALSE(first.player.IsLoaded());
    EXPECT_TRUE(elsewhere.player.IsLoaded()) << "another server is another game";
}

// The later client has loaded the player by then: its next save would undo the goods, but not the receipt.
TEST_F(PlayerDocumentTest, ReplacedSessionCannotWrite)
{
    TestClient client = MakeClient("ann");
    ASSERT_TRUE(client.SignIn());
    const DocumentReference receipts = client.cloud.GetUserDocument("ReceiptID");
    Write(client.cloud.GetUserDocument("DeviceID"), {{"DeviceID", "of another game"}});
    EXPECT_FALSE(TestClient::Succeeds(client.cloud.ApplyRewardsAsync({RewardEntry(GoodsType::CRYSTAL, 500)},
                                                                     RewardAddType::USER_SHOP, true, {{"1234"}})));
    EXPECT_FALSE(Read(receipts).Has("1234"));
    EXPECT_EQ(client.host.boxes, std::vector{GetText(TextId::SignedInElsewhere)});
    EXPECT_EQ(client.host.errors.size(), 0u);
}

TEST_F(PlayerDocumentTest, LoginDocumentDecidesWhichVersionsMayPlay)
{
    struct Case
    {
        Document login;
        std::string box;
        std::size_t switches = 0;
        bool bReview = false;
    };
    const std::string closed = GetText(TextId::GameMaintenance) + "\nback soon";
    const std::string current = ApplicationVersion;
    const std::string newer = current + "1"; // "1.0.01" or "1.2.31"
    const Case cases[] = {
        {{{"Google", current}}, ""},
        {{{"Google", "0.10.0"}, {"Review", current}}, "", 0, true},
        {{{"Google", newer}, {"Review", newer}}, GetText(TextId::UpdateRequired)},
        {{{"Google", DeleteField}}, GetText(TextId::UpdateRequired)},
        {{{"Google", current}, {"ServerBlock", Document{{"Chat", "x"}, {"Guild", ""}, {"Rubbish", ""}}}}, "", 2},
        {{{"Google", "newest"}, {"ServerBlock", Document{{"Game", "back soon"}}}}, closed, 3},
    };
    TestClient client = MakeClient("ann");
    for (const Case& test : cases) {
        Write({"1Login", "Data"}, test.login);
        client.host.boxes.clear();
        EXPECT_EQ(TestClient::Succeeds(client.cloud.CheckVersionAsync()), test.box.empty());
        EXPECT_EQ(client.host.boxes, test.box.empty() ? std::vector<std::string>() : std::vector{test.box});
        std::size_t switches = 0;
        for (const ServerConfigKind kind : EnumMembers<ServerConfigKind>())
            switches += client.player.ServerConfig().IsClosed(kind);
        EXPECT_EQ(switches, test.switches);
        EXPECT_EQ(client.player.ServerConfig().IsReview(), test.bReview);
    }
    EXPECT_TRUE(client.host.errors.empty());
    Write({"1Login", "Data"}, {{"ServerBlock", DeleteField}});
    EXPECT_FALSE(TestClient::Succeeds(client.cloud.CheckVersionAsync()));
    EXPECT_EQ(client.host.errors, std::vector{NetworkErrorKind::DBCheckVersion});
}

// --- saving ---

TEST_F(PlayerDocumentTest, DelayedSavesAreCombined)
{
    DelayedSaves saves;
    saves.Reset();
    saves.Schedule(SaveKind::CHAR, 1);
    EXPECT_FALSE(saves.Tick(0.5));
    saves.Schedule(SaveKind::CHAR, 1); // another tap
    EXPECT_FALSE(saves.Tick(0.75));
    EXPECT_TRUE(saves.Tick(0.5));
    EXPECT_FALSE(saves.Tick(2)) << "only once";

    saves.Schedule(SaveKind::DUNGEON, 1);
    saves.Schedule(SaveKind::FIGURE, 1);
    saves.Reset(); // another save has written both
    EXPECT_FALSE(saves.Tick(1190));
    EXPECT_TRUE(saves.Tick(20)) << "every twenty minutes";
}

// A box says so, and the game goes on with what the player has.
TEST_F(PlayerDocumentTest, FailedSaveIsRetriedUntilWritten)
{
    TestClient client = MakeClient("ann");
    ASSERT_TRUE(client.SignIn());
    const DocumentReference document = client.cloud.GetUserDocument();
    const DocumentReference receipts = client.cloud.GetUserDocument("ReceiptID");
    const auto readGold = [&] { return Read(document).GetMap("AAUserData").Get("GOLD", 0.0); };
    const auto goOn = [&](double seconds) {
        Clock::Get().Advance(seconds);
        client.cloud.Tick();
    };
    client.player.Profile().SetGoods(GoodsType::GOLD, 100);
    Finish(client.cloud.SaveAsync());

    client.rules->callsUntilFault = 1;
    const Task<RewardList> purchase =
        client.cloud.ApplyRewardsAsync({RewardEntry(GoodsType::GOLD, 900)}, RewardAddType::USER_SHOP, true, {{"1234"}});
    EXPECT_TRUE(RunFramesUntil([&] { return client.host.blockCount == 0; }));
    EXPECT_EQ(client.host.boxes, std::vector{GetText(TextId::NoAnswer)});
    EXPECT_TRUE(client.host.errors.empty() && client.player.IsLoaded()) << "the player stays in the game";
    EXPECT_TRUE(client.host.shown.empty()) << "nothing that was paid for is shown as received";
    EXPECT_EQ(readGold(), 100);

    client.rules->callsUntilFault = 1; // again, in the background
    goOn(6);
    EXPECT_TRUE(RunFramesUntil([&] { return client.rules->callsUntilFault == 0; }));
    EXPECT_EQ(client.host.boxes.size(), 1u);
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
    EXPECT_EQ(client.host.shown.size(), 1u) << "now it is";
    EXPECT_TRUE(RunFramesUntil([&] { return !client.cloud.Saves().IsStalled(); }));
}

// The overlay closes during the outage, and the save completes after it.
TEST_F(PlayerDocumentTest, OverlayEndsAfterTimeout)
{
    TestClient client = MakeClient("ann");
    ASSERT_TRUE(client.SignIn());
    ASSERT_TRUE(RunFramesUntil([&] { return client.host.blockCount == 0; }));
    std::binary_semaphore silence(0);
    client.rules->fail = [&] { silence.acquire(); };
    client.rules->callsUntilFault = 1;
    client.player.Profile().SetGoods(GoodsType::GOLD, 50);
    const Task<> save = client.cloud.SaveAsync();
    auto look = client.cloud.GetUserChatInfoAsync(client.player.Profile().GetUserId(), ServerType::NONE);
    Clock::Get().Advance(4);
    EXPECT_TRUE(client.cloud.Saves().IsStalled());
    EXPECT_EQ(client.host.blockCount, 2);
    client.cloud.Requests().HandleTimeout();
    EXPECT_FALSE(TestClient::Succeeds(std::move(look)));
    EXPECT_FALSE(save.IsDone());
    EXPECT_EQ(client.host.blockCount, 0);
    EXPECT_EQ(client.host.boxes, std::vector{GetText(TextId::NoAnswer)});
    EXPECT_TRUE(client.player.IsLoaded());

    silence.release();
    EXPECT_TRUE(RunFramesUntil([&] { return save.IsDone(); }));
    EXPECT_EQ(Read(client.cloud.GetUserDocument()).GetMap("AAUserData").Get("GOLD", 0.0), 50);
}

// The store answers, and a second outage begins while the message about the first is still open.
TEST_F(PlayerDocumentTest, OutageMessageClosesOnceWorldAnswers)
{
    TestClient client = MakeClient("ann");
    ASSERT_TRUE(client.SignIn());
    double time = 0;
    const auto waitUntil = [&time](auto isDone) {
        return RunFramesUntil([&] {
            Scheduler::Get().Tick(0, time += 10);
            return isDone();
        });
    };
    client.cloud.Requests().ShowOutageMessage();
    ASSERT_TRUE(waitUntil([&] { return !client.cloud.Saves().IsStalled(); }));
    client.cloud.Requests().ShowOutageMessage();
    EXPECT_TRUE(waitUntil([&] { return !client.cloud.Requests().IsOutageShown(); }));
    EXPECT_FALSE(client.cloud.Saves().IsStalled()) << "draws would be refused";
}

// The player's document waits for another save, and the public arena entry must not be written before it.
TEST_F(PlayerDocumentTest, ArenaVictoryDuringOutageIsSaved)
{
    TestClient client = MakeClient("ann");
    ASSERT_TRUE(client.SignIn());
    std::binary_semaphore silence(0);
    client.rules->fail = [&] { silence.acquire(); };
    client.rules->callsUntilFault = 1;
    const Task<> save = client.cloud.SaveAsync(false);
    Clock::Get().Advance(4);
    WinMatches(client.player, BattleType::ARENA, 30);
    client.host.SaveWithTimeoutAsync().Forget();
    client.host.SaveArenaEntryAsync(BattleType::ARENA).Forget();
    const double rating = client.player.Dungeons().GetArenaRating();
    const DocumentReference entry = client.cloud.Arena().GetOwnDocument(BattleType::ARENA);
    silence.release();
    EXPECT_TRUE(RunFramesUntil([&] { return !client.player.IsLoaded() || Read(entry).Get("2Rating", 0.0) == rating; }));
    EXPECT_TRUE(client.player.IsLoaded()) << "the player stays in the game";
}

TEST_F(PlayerDocumentTest, ArenaEntryIsSavedAfterAFailure)
{
    TestClient client = MakeClient("ann");
    ASSERT_TRUE(client.SignIn());
    WinMatches(client.player, BattleType::ARENA_GLOBAL, 30);
    client.rules->onlyWrites = true;
    client.rules->callsUntilFault = 1;
    client.host.SaveArenaEntryAsync(BattleType::ARENA_GLOBAL).Forget();
    const DocumentReference entry = client.cloud.Arena().GetOwnDocument(BattleType::ARENA_GLOBAL);
    double time = 0;
    EXPECT_TRUE(RunFramesUntil([&] {
        Scheduler::Get().Tick(0, time += 10);
        return Read(entry).Get("2Rating", 0.0) == 30;
    }));
}

TEST_F(PlayerDocumentTest, UnsentChatIsKeptForNextStart)
{
    {
        TestClient client = MakeClient("ann");
        ASSERT_TRUE(client.SignIn());
        client.cloud.Chat().Subscribe(ChatChannelType::WORLD);
        client.rules->fail = [rules = client.rules.get()] {
            rules->callsUntilFault = 1; // the next one fails too
            throw StoreError("no answer");
        };
        client.rules->callsUntilFault = 1;
        for (const char* line : {"Hear", "me"})
            client.cloud.Chat().SendAsync(ChatChannelType::WORLD, line).Forget();
        EXPECT_EQ(client.cloud.Chat().TakeUnsentText(ChatChannelType::WORLD), "") << "they may still be delivered";
    }
    TestClient client = MakeClient("ann");
    ASSERT_TRUE(client.SignIn());
    for (const char* line : {"Hear", "me", ""})
        EXPECT_EQ(client.cloud.Chat().TakeUnsentText(ChatChannelType::WORLD), line);
}

// Operators can end all sessions, and a session can end for other reasons.
TEST_F(PlayerDocumentTest, EndingSessionSavesPlayer)
{
    TestClient client = MakeClient("ann");
    ASSERT_TRUE(client.SignIn());
    const DocumentReference document = client.cloud.GetUserDocument();
    client.player.Profile().SetGoods(GoodsType::GOLD, 50);
    client.cloud.Reset();
    EXPECT_FALSE(TestClient::Succeeds(client.cloud.SaveAsync())) << "no player is loaded";
    Scheduler::Get().WaitForWork();
    EXPECT_EQ(Read(document).GetMap("AAUserData").Get("GOLD", 0.0), 50);
}

// However the game ends, and whatever is saved before, the reward stays until it is claimed.
TEST_F(PlayerDocumentTest, OfflineRewardIsPaidExactlyOnce)
{
    const auto pass = [](std::chrono::seconds time) { Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + time); };
    const auto getAway = [](TestClient& client) {
        return GameUtil::GetServerTimeSeconds() - client.player.GetTimeStamp();
    };
    std::string user;
    {
        TestClient client = MakeClient("ann");
        ASSERT_TRUE(client.SignIn());
        user = client.player.Profile().GetUserId();
        client.player.Dungeons().SetDoingArena(true);
        Finish(client.cloud.SaveAsync());
    }
    Write({"2User", user}, {{"Guide", Document{{"ID", 81005}}}}); // has something to say
    pass(20h);
    {
        TestClient client = MakeClient("ann");
        ASSERT_TRUE(client.SignIn()); // saves the battle that was abandoned
        EXPECT_EQ(client.host.opened, (std::vector{PopupId::UIPopupOfflineReward, PopupId::UIPopupGuide}));
        Finish(client.cloud.SaveAsync());
    }
    pass(5s);
    {
        TestClient client = MakeClient("ann");
        ASSERT_TRUE(client.SignIn());
        EXPECT_EQ(getAway(client), 20 * 3600 + 5);
        client.player.ClearOfflineTime();
        Finish(client.cloud.ApplyRewardsAsync({RewardEntry(GoodsType::GOLD, 1)}, RewardAddType::USER_QUEST));
    }
    pass(59s);
    TestClient client = MakeClient("ann");
    ASSERT_TRUE(client.SignIn());
    EXPECT_EQ(std::ranges::count(client.host.opened, PopupId::UIPopupOfflineReward), 0);
}

TEST_F(PlayerDocumentTest, UnreadableDocumentReturnsToTitle)
{
    std::string user;
    {
        TestClient client = MakeClient("ann");
        ASSERT_TRUE(client.SignIn());
        user = client.player.Profile().GetUserId();
    }
    Write({"2User", user}, {{"AAUserData", Document{{"ProfileID", DeleteField}}}});
    TestClient client = MakeClient("ann");
    EXPECT_FALSE(client.SignIn());
    EXPECT_EQ(client.host.errors, std::vector{NetworkErrorKind::DBUserShapshot});
    EXPECT_FALSE(client.host.isInLobby);
    EXPECT_EQ(client.host.blockCount, 0);
}

TEST_F(PlayerDocumentTest, RewardsAreSavedWithTheirClaim)
{
    TestClient client = MakeClient("ann");
    ASSERT_TRUE(client.SignIn());
    const RewardList rewards = {RewardEntry(GoodsType::CRYSTAL, 100), RewardEntry(GoodsType::CRYSTAL, 250)};
    const RewardList got = Finish(client.cloud.ApplyRewardsAsync(rewards, RewardAddType::USER_NOTICE));
    EXPECT_EQ(got, RewardList{RewardEntry(GoodsType::CRYSTAL, 350)});
    ASSERT_EQ(client.host.shown.size(), 1u);
    EXPECT_EQ(client.host.shown.front(), got);
    const Document user = Read(client.cloud.GetUserDocument());
    EXPECT_EQ(user.GetMap("AAUserData").Get("CRYSTAL", 0.0), 350);
    EXPECT_TRUE(user.Has("Notice"));
}

TEST_F(PlayerDocumentTest, PurchasesAreGrantedOnce)
{
    TestClient client = MakeClient("ann");
    ASSERT_TRUE(client.SignIn());
    const DocumentReference receipts = client.cloud.GetUserDocument("ReceiptID");
    const PurchaseReceipt receipt{"GPA.1234", "crystal_1", "Debian", "2026/12/25 10:15:00"};
    const RewardList crystals = {RewardEntry(GoodsType::CRYSTAL, 500)};
    EXPECT_FALSE(Finish(client.cloud.HasReceiptAsync("GPA.1234")));
    Finish(client.cloud.ApplyRewardsAsync(crystals, RewardAddType::USER_SHOP, true, {receipt}));
    Finish(client.cloud.ApplyRewardsAsync({}, RewardAddType::USER_SHOP, false, {{"5678"}})); // paid for bad luck
    EXPECT_TRUE(Finish(client.cloud.HasReceiptAsync("GPA.1234")));
    EXPECT_EQ(Read(receipts).GetMap("1234").Get<std::string>("ProductID", ""), "crystal_1");
    EXPECT_TRUE(Read(receipts).Has("5678"));

    // Without that check, the second use of a receipt fails.
    EXPECT_FALSE(
        TestClient::Succeeds(client.cloud.ApplyRewardsAsync(crystals, RewardAddType::USER_SHOP, true, {receipt})));
    EXPECT_EQ(client.host.errors, std::vector{NetworkErrorKind::DBSetReceipt});
    ASSERT_TRUE(client.SignIn());
    EXPECT_EQ(client.player.Profile().GetGoods(GoodsType::CRYSTAL), 500);
}

TEST_F(PlayerDocumentTest, ValueThatChangesBackDuringASaveIsSaved)
{
    TestClient client = MakeClient("ann");
    ASSERT_TRUE(client.SignIn());
    UserStateFlags& flags = client.player.StateFlags();
    for (const int count : {1, 2, 1}) {
        flags.SetReviewCount(count);
        Task<> save = client.cloud.SaveAsync(false);
        if (count == 1)
            Finish(std::move(save));
        else
            save.Forget();
    }
    EXPECT_EQ(Read(client.cloud.GetUserDocument()).GetMap("AAUserOnce").Get<std::int64_t>("ReviewCount", 0), 1);
}

// A power cut can cost the world's machine the last minute.
TEST_F(PlayerDocumentTest, NextSaveRestoresWhatTheWorldHasLost)
{
    TestClient client = MakeClient("ann");
    ASSERT_TRUE(client.SignIn());
    const DocumentReference document = client.cloud.GetUserDocument();
    for (const int count : {1, 2}) {
        client.player.StateFlags().SetReviewCount(count);
        Finish(client.cloud.SaveAsync());
    }
    Write(document, {{"AAUserOnce", Document{{"ReviewCount", 1}}}});
    client.player.Profile().SetGoods(GoodsType::GOLD, 50);
    Finish(client.cloud.SaveAsync());
    EXPECT_EQ(Read(document).GetMap("AAUserOnce").Get<std::int64_t>("ReviewCount", 0), 2);
}

// Otherwise a crash before the next attempt would grant the purchase twice.
TEST_F(PlayerDocumentTest, SaveAfterFailedPurchaseContainsItsReceipt)
{
    TestClient client = MakeClient("ann");
    ASSERT_TRUE(client.SignIn());
    client.rules->onlyWrites = true;
    client.rules->callsUntilFault = 1;
    client.cloud.ApplyRewardsAsync({RewardEntry(GoodsType::CRYSTAL, 500)}, RewardAddType::USER_SHOP, true, {{"1234"}})
        .Forget();
    Finish(client.cloud.SaveAsync(false));
    EXPECT_EQ(Read(client.cloud.GetUserDocument()).GetMap("AAUserData").Get("CRYSTAL", 0.0), 500);
    EXPECT_TRUE(Read(client.cloud.GetUserDocument("ReceiptID")).Has("1234"));
}

TEST_F(PlayerDocumentTest, NickNamesCostMileageAndAreUnique)
{
    TestClient ann = MakeClient("ann");
    TestClient bob = MakeClient("bob");
    ASSERT_TRUE(ann.SignIn(ServerType::EUR1));
    ASSERT_TRUE(bob.SignIn());
    EXPECT_TRUE(Finish(ann.cloud.SetNickNameAsync("Größe", 0)));
    bob.player.Profile().SetGoods(GoodsType::MILEAGE, 700);
    EXPECT_FALSE(Finish(bob.cloud.SetNickNameAsync("GRößE", 500)));
    EXPECT_EQ(bob.host.boxes, std::vector{GetText(TextId::NicknameTaken)});
    EXPECT_EQ(bob.player.Profile().GetGoods(GoodsType::MILEAGE), 700);
    Finish(bob.cloud.Arena().SaveAsync(BattleType::ARENA, false));
    EXPECT_TRUE(Finish(bob.cloud.SetNickNameAsync("Bob", 500)));
    EXPECT_EQ(Read(bob.cloud.Arena().GetOwnDocument(BattleType::ARENA)).Get<std::string>("1NickName", ""), "Bob");
    EXPECT_TRUE(Read(bob.cloud.Arena().GetOwnDocument(BattleType::ARENA_GLOBAL)).IsEmpty()) << "no match yet";
    EXPECT_FALSE(Finish(bob.cloud.SetNickNameAsync("BOB", 99))); // the player's own name
    EXPECT_EQ(bob.host.boxes, std::vector(2, GetText(TextId::NicknameTaken)));

    const Document user = Read(bob.cloud.GetUserDocument());
    EXPECT_EQ(user.GetMap("AAUserData").Get<std::string>("NickName", ""), "Bob");
    EXPECT_EQ(user.GetMap("AAUserData").Get("MILEAGE", 0.0), 200);
    EXPECT_EQ(user.GetMap("Shop").GetMap("50210").Get<std::int64_t>("Value", 0), 1);
    EXPECT_EQ(Read({"3NickName", bob.player.Profile().GetUserId()}).Get<std::string>("NickName", ""), "bob");

    // Both request the same free name. One gets it, the other keeps the old one.
    ann.player.Profile().SetGoods(GoodsType::MILEAGE, 500);
    Task<bool> annOwl = ann.cloud.SetNickNameAsync("Owl", 500);
    Task<bool> bobOwl = bob.cloud.SetNickNameAsync("Owl", 200);
    Scheduler::Get().WaitForWork();
    const bool bAnn = Finish(std::move(annOwl));
    EXPECT_NE(bAnn, Finish(std::move(bobOwl)));
    TestClient& loser = bAnn ? bob : ann;
    EXPECT_EQ(loser.host.boxes.back(), GetText(TextId::NicknameTaken));
    EXPECT_EQ(loser.player.Profile().GetNickName(), bAnn ? "Bob" : "Größe");
    EXPECT_EQ(loser.player.Profile().GetGoods(GoodsType::MILEAGE), bAnn ? 200 : 500);
    EXPECT_TRUE(loser.host.errors.empty());

    // Refused for another reason, such as the size of the account.
    const size_t boxes = ann.host.boxes.size();
    ann.rules->onlyWrites = true;
    ann.rules->fail = [] { throw AccessDenied("too large"); };
    ann.rules->callsUntilFault = 1;
    EXPECT_FALSE(TestClient::Succeeds(ann.cloud.SetNickNameAsync("Wren", 0)));
    EXPECT_EQ(ann.host.boxes.size(), boxes) << "nobody has taken the name";
    EXPECT_EQ(ann.host.errors, std::vector{NetworkErrorKind::DBSetNickName});
}

// They would contain a name that belongs to another player: the world would refuse them, and end the session.
TEST_F(PlayerDocumentTest, OtherSavesWaitUntilNewNameIsAccepted)
{
    TestClient client = MakeClient("ann");
    ASSERT_TRUE(client.SignIn());
    CloudStoreService& cloud = client.cloud;
    PlayerProfile& profile = client.player.Profile();
    client.rules->onlyWrites = true;
    const std::function<Task<>()> saves[] = {[&] { return cloud.SaveAsync(false); },
                                             [&]() -> Task<> {
                                                 co_await cloud.ApplyRewardsAsync(
                                                     {RewardEntry(GoodsType::CRYSTAL, 500)}, RewardAddType::USER_SHOP,
                                                     false, {{"1234"}});
                                             },
                                             [&] { return cloud.Arena().SaveAsync(BattleType::ARENA, false); }};
    for (const auto& save : saves) {
        client.rules->callsUntilFault = 1;
        Task<bool> named = cloud.SetNickNameAsync("Owl", 0);
        ASSERT_TRUE(RunFramesUntil([&] { return profile.GetNickName() == "Owl"; }));
        EXPECT_TRUE(TestClient::Succeeds(save()));
        EXPECT_FALSE(TestClient::Succeeds(std::move(named)));
        const Document stored = Read(cloud.GetUserDocument()).GetMap("AAUserData");
        EXPECT_EQ(stored.Get<std::string>("NickName", ""), GameConstants::DefaultNickName);
    }
    EXPECT_TRUE(client.host.errors.empty());
}

TEST_F(PlayerDocumentTest, NameStaysWithAccountAfterDeletion)
{
    TestClient ann = MakeClient("ann");
    TestClient bob = MakeClient("bob");
    ASSERT_TRUE(ann.SignIn());
    ASSERT_TRUE(bob.SignIn());
    EXPECT_TRUE(Finish(ann.cloud.SetNickNameAsync("Ann", 0)));
    Finish(ann.cloud.DeleteUserAsync());
    EXPECT_FALSE(Finish(bob.cloud.SetNickNameAsync("Ann", 0)));
    ASSERT_TRUE(ann.SignIn());
    EXPECT_TRUE(Finish(ann.cloud.SetNickNameAsync("Ann", 0)));
}

} // namespace
} // namespace lantern
