// The player goes on during an outage of some minutes: each action counts once, and its result appears afterwards.
#include "battle/BattleModeManager.h"
#include "cloud/AccessRules.h"
#include "core/constants/Social.h"
#include "core/constants/UnlockStages.h"
#include "core/GameDate.h"
#include "engine/device/Clock.h"
#include "engine/script/SceneSearch.h"
#include "engine/services/PracticeStore.h"
#include "engine/ui/InputField.h"
#include "features/arena/RankingService.h"
#include "features/arena/screens/UIPopupRanking.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/CostumeCollection.h"
#include "features/characters/screens/UIPopupCharCostumeTranscendResult.h"
#include "features/characters/screens/UIPopupCharTranscendResult.h"
#include "features/characters/screens/UIPopupCharView.h"
#include "features/characters/screens/UIPopupCharViewCostume.h"
#include "features/dungeons/screens/EnterBattle.h"
#include "features/dungeons/screens/UIPopupBoast.h"
#include "features/guild/GuildWarService.h"
#include "features/guild/screens/UIPopupGuild.h"
#include "features/guild/screens/UIPopupGuildCreate.h"
#include "features/guild/screens/UIPopupGuildDungeonWar.h"
#include "features/guild/screens/UIPopupGuildJoin.h"
#include "features/shop/screens/PurchaseManager.h"
#include "features/shop/screens/UIPopupShop.h"
#include "features/shop/screens/UIPopupShopGoodsItem.h"
#include "features/shop/screens/UIPopupShopTicketItem.h"
#include "features/shop/ShopPurchaseState.h"
#include "features/social/ChatData.h"
#include "features/summon/screens/UIPopupSummon.h"
#include "GameFixture.h"
#include "player/PlayerProfile.h"
#include "player/ServerConfig.h"
#include "tables/TableManager.h"
#include "ui/messages/UIPopupBuyComplete.h"
#include "ui/messages/UIPopupConfirm.h"
#include "ui/shared/ClaimFlow.h"
#include "ui/shared/ResultScreen.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <utility>

namespace lantern {
namespace {

constexpr int Crystals = 50102; // a product without a limit
constexpr double TimeoutSeconds = 61;

class OutageTest : public GameFixture
{
protected:
    void SetUp() override
    {
        GameFixture::SetUp();
        SignInAsGuest();
        Player().ServerConfig().SetPracticeShop(true);
        Cloud().Chat().Subscribe(ChatChannelType::WORLD);
        RunFor(1);
        UIManager::Instance().CloseScreens();
    }

    // The first time a message box explains the outage, later only a line that fades.
    void ExpectExplanation()
    {
        if (UIManager::Instance().IsBlocked())
            RunWithoutStore(TimeoutSeconds);
        EXPECT_FALSE(UIManager::Instance().IsBlocked());
        if (std::exchange(isTold, true)) {
            EXPECT_FALSE(Opened<UIPopupConfirm>()) << "the message was already closed";
            EXPECT_TRUE(UIManager::Instance().GetMessageSystemActive());
            return;
        }
        ASSERT_TRUE(Opened<UIPopupConfirm>());
        Opened<UIPopupConfirm>()->OnClickEsc();
    }
    static double GetCrystals() { return Player().Profile().GetGoods(GoodsType::CRYSTAL); }

    bool isTold = false;
};

TEST_F(OutageTest, ActionsDuringAnOutageApplyOnce)
{
    int paid = 0;
    const auto pay = [&](std::string) -> Task<PracticeStore::Answer> {
        ++paid;
        co_return PracticeStore::Answer::Buy;
    };
    PurchaseManager shop(Cloud(), std::make_unique<PracticeStore>(folder / "bought.db", pay));
    shop.Init();
    Player().Profile().SetGoods(GoodsType::CRYSTAL, 10000);
    const auto countLines = [] {
        return std::ranges::count(Player().Chat().GetChannel(ChatChannelType::WORLD), "Anybody there?",
                                  &ChatEntry::text);
    };
    DuringOutage([&] {
        Open<UIPopupSummon>()->OnClickSummon(10).Forget();
        ExpectExplanation();
        EXPECT_EQ(GetCrystals(), 10000) << "draws are refused while nothing can be saved";
        UIManager::Instance().CloseScreens();

        ClaimAsync({{GoodsType::GOLD, 5}}, RewardAddType::USER_POST).Forget();
        ExpectExplanation();

        shop.Buy(Crystals, false);
        ExpectExplanation();
        shop.Buy(Crystals);
        ASSERT_TRUE(Opened<UIPopupConfirm>());
        EXPECT_TRUE(Opened<UIPopupConfirm>()->ShowsText(GetText(TextId::StoreNotReady)))
            << "the product can't be bought twice";
        UIManager::Instance().CloseScreens();
        EXPECT_EQ(paid, 1);

        Cloud().Chat().SendAsync(ChatChannelType::WORLD, "Anybody there?").Forget();
        ExpectExplanation();
        EXPECT_EQ(countLines(), 0);

        RunWithoutStore(5);
        EXPECT_FALSE(Opened<UIPopupBuyComplete>());
    });
    for (const char* reward : {"gift", "purchase"}) {
        RunFor(20);
        ASSERT_TRUE(Opened<UIPopupBuyComplete>()) << reward;
        Opened<UIPopupBuyComplete>()->OnClickEsc();
    }
    const double left =
        10000 + static_cast<double>(Tables().GetShopProduct(Crystals)->GetRewards().front().GetMaxCount());
    EXPECT_EQ(GetCrystals(), left);
    EXPECT_EQ(countLines(), 1);

    Cloud().Reset();
    SignInAsGuest();
    shop.Init(); // nothing is left to deliver
    RunFor(5);
    EXPECT_EQ(GetCrystals(), left);
    Cloud().Reset(); // its flows end before the shop goes
}

// Otherwise a player could look at the hero, and quit before a bad one is saved.
TEST_F(OutageTest, FreeOfferWithRandomHeroWaitsUntilOutageIsOver)
{
    constexpr int FreeHero = 51001;
    auto& card = Layouts::Get()
                     .Create("Items/UIPopupShopGoodsItem", Scene::Get().GetRoot())
                     .GetOrAddComponent<UIPopupShopGoodsItem>();
    card.Reset(*Tables().GetShopProduct(FreeHero));
    const Document before = WritePlayer(Player());
    DuringOutage([&] {
        card.Find<Button>("btnBuy").OnClick();
        ExpectExplanation();
        EXPECT_EQ(Player().ShopPurchases().GetBuyCount(FreeHero), 0);
        EXPECT_EQ(WritePlayer(Player()).GetMap("Char"), before.GetMap("Char"));
    });
    RunFor(5);
    card.Find<Button>("btnBuy").OnClick();
    RunFor(5);
    EXPECT_TRUE(Opened<UIPopupBuyComplete>());
    EXPECT_EQ(Player().ShopPurchases().GetBuyCount(FreeHero), 1);
}

// Otherwise a player could disconnect before a match, and quit after a defeat.
TEST_F(OutageTest, MatchesAgainstPlayersWaitUntilOutageIsOver)
{
    DuringOutage([&] {
        RunWithoutStore(1);
        EnterBattleAsync(BattleType::ARENA).Forget();
        RunWithoutStore(2);
        EXPECT_FALSE(BattleModeManager::Get().IsInDungeon());
        ExpectExplanation();
    });
    RunFor(10);
    EXPECT_FALSE(BattleModeManager::Get().IsInDungeon());
    EnterBattleAsync(BattleType::ARENA).Forget();
    RunFor(1);
    EXPECT_TRUE(BattleModeManager::Get().IsInDungeon());
}

// Its buttons summon again with the selected tab.
TEST_F(OutageTest, LateDrawSelectsItsTab)
{
    Player().Profile().SetStage(GameConstants::PetUnlockStage);
    Player().Profile().SetGoods(GoodsType::CRYSTAL, 10000);
    auto* screen = Open<UIPopupSummon>();
    const Task<> save = Cloud().SaveAsync();
    while (!save.IsDone()) // a draw begins without another save soon after this one
        Application::Get().RunFrame(0.001);
    DuringOutage([&] {
        screen->OnClickSummon(10).Forget();
        ExpectExplanation();
        EXPECT_EQ(GetCrystals(), 9000) << "the outage began after the draw";
        screen->OnClickTabMain(SummonType::PET);
        UIManager::Instance().CloseScreens();
    });
    RunFor(20);
    EXPECT_EQ(Opened<UIPopupSummon>()->GetTableSummonPickUpInfo().GetType(), SummonType::CHAR);
}

TEST_F(OutageTest, AdvertsAreNotShownDuringOutage)
{
    constexpr int ForAnAdvert = 50502;
    const auto& shop = *Open<UIPopupShop>();
    shop.Find<Button>("TabMain/Scroll View/Viewport/Content/Tab4").OnClick();
    const auto& products = Tables().GetShopProducts(ShopType::GOODS);
    const auto number = std::ranges::find(products, ForAnAdvert, &ShopProductRow::GetId) - products.begin();
    const SceneObject& card = // after the hidden template
        *shop.Find("TicketRoot/Scroll View/Viewport/Content").GetChildren()[1 + static_cast<size_t>(number)];
    const auto watches = [&card] {
        card.Find("btnBuy")->GetComponent<Button>()->OnClick();
        RunWithoutStore(1);
        return IsShown("UIHouseAdvert");
    };
    DuringOutage([&] {
        Cloud().Requests().ShowOutageMessage();
        EXPECT_FALSE(watches());
    });
    RunFor(10);
    EXPECT_TRUE(watches());
}

TEST_F(OutageTest, OutageMessageClosesWhenTheStoreAnswers)
{
    const auto isResultOpen = [] {
        return UIManager::Instance().GetOpenPopup(PopupId::UIPopupDungeonResult) != nullptr;
    };
    DuringOutage([&] {
        Cloud().Requests().ShowOutageMessage();
        ShowResult({.outcome = {.type = BattleType::GOLD_DUNGEON, .bWin = true}}, true);
        RunWithoutStore(10);
        EXPECT_TRUE(Opened<UIPopupConfirm>());
        EXPECT_TRUE(isResultOpen()) << "the result is still shown";
    });
    RunFor(10);
    EXPECT_FALSE(Opened<UIPopupConfirm>());
    EXPECT_FALSE(isResultOpen());
}

TEST_F(OutageTest, RewardsThatComeTogetherAreSeenOneByOne)
{
    for (const int crystals : {100, 200})
        Player().Host().ShowPopupBuyComplete({{GoodsType::CRYSTAL, crystals}});
    for (int seen = 0; seen < 2; ++seen) {
        ASSERT_TRUE(Opened<UIPopupBuyComplete>()) << seen;
        Opened<UIPopupBuyComplete>()->OnClickEsc();
        RunWithoutStore(1);
    }
    EXPECT_FALSE(Opened<UIPopupBuyComplete>());
}

TEST_F(OutageTest, RewardWaitsUntilMessageAndStoryAreClosed)
{
    DuringOutage([] {
        ClaimAsync({{GoodsType::GOLD, 5}}, RewardAddType::USER_POST).Forget();
        while (!Opened<UIPopupConfirm>())
            RunWithoutStore(0.1);
    });
    while (Opened<UIPopupConfirm>()) {
        ASSERT_FALSE(Opened<UIPopupBuyComplete>()) << "the message would cover it";
        RunFor(0.1);
    }
    UIManager::Instance().OpenScreen(PopupId::UIPopupStory);
    RunFor(3);
    EXPECT_FALSE(Opened<UIPopupBuyComplete>()) << "it would cover the story";
    UIManager::Instance().GetOpenPopup(PopupId::UIPopupStory)->OnClickEsc();
    RunFor(2);
    EXPECT_TRUE(Opened<UIPopupBuyComplete>());
}

// The player is in a match when the outage ends.
class LatePurchaseTest : public OutageTest
{
protected:
    void ExpectGoodsAfterMatch(double before)
    {
        RunFor(10);
        ASSERT_TRUE(BattleModeManager::Get().IsInDungeon());
        EXPECT_GT(GetCrystals(), before);
        EXPECT_FALSE(Opened<UIPopupBuyComplete>());
        MakeStore()->Open(Player().GetUserServerKey(), {}, [](const StorePurchase&) {
            ADD_FAILURE() << "matches can repeat for hours, but the goods are saved";
        });
        BattleModeManager::Get().ReturnToLobby();
        RunFor(5);
        EXPECT_TRUE(Opened<UIPopupBuyComplete>());
        Cloud().Reset(); // its flows end before the shop goes
    }
    std::unique_ptr<PracticeStore> MakeStore() const
    {
        const auto pay = [](std::string) -> Task<PracticeStore::Answer> { co_return PracticeStore::Answer::Buy; };
        return std::make_unique<PracticeStore>(folder / "bought.db", pay);
    }
};

TEST_F(LatePurchaseTest, GoodsAreShownAfterMatchWhenReadingWasLate)
{
    PurchaseManager shop(Cloud(), MakeStore());
    shop.Init();
    const double before = GetCrystals();
    DuringOutage([&] {
        Cloud().SaveAsync(false).Forget(); // answered first, which ends the outage
        shop.Buy(Crystals, false);
        ExpectExplanation();
        EnterBattleAsync(BattleType::TOUCH_DUNGEON).Forget();
        RunWithoutStore(1);
    });
    ExpectGoodsAfterMatch(before);
}

// The store would deliver the purchase to the previous player if the game ended before it was granted.
TEST_F(LatePurchaseTest, NothingIsSoldUntilTheStoreKnowsThePlayer)
{
    PurchaseManager shop(Cloud(), MakeStore());
    shop.Init();
    EXPECT_TRUE(shop.IsInitialized());
    Player().SetServerType(ServerType::KOR2);
    EXPECT_FALSE(shop.IsInitialized());
    shop.Init();
    EXPECT_TRUE(shop.IsInitialized());
}

class FailingWrites : public AccessRules
{
public:
    Refusal CheckWrite(const AccessContext& context, std::span<const DocumentChange> changes) const override
    {
        if (isDown)
            throw StoreError("no answer");
        return AccessRules::CheckWrite(context, changes);
    }
    std::atomic<bool> isDown = false;
};

TEST_F(LatePurchaseTest, GoodsAreShownAfterMatchWhenSavingWasLate)
{
    const auto rules = std::make_shared<FailingWrites>();
    SignInAsGuest(rules);
    Player().ServerConfig().SetPracticeShop(true);
    PurchaseManager shop(Cloud(), MakeStore());
    shop.Init();
    const double before = GetCrystals();
    rules->isDown = true;
    shop.Buy(Crystals, false);
    RunFor(1);
    ExpectExplanation();
    EnterBattleAsync(BattleType::TOUCH_DUNGEON).Forget();
    RunFor(1);
    rules->isDown = false;
    ExpectGoodsAfterMatch(before);
}

// The world stops answering as soon as it has saved the guild.
class OutageAfterGuildSave : public AccessRules
{
public:
    Refusal CheckRead(const AccessContext& context, const DocumentReference& document, Document& content) const override
    {
        if (m_isDown)
            throw StoreError("no answer");
        return AccessRules::CheckRead(context, document, content);
    }
    Refusal CheckWrite(const AccessContext& context, std::span<const DocumentChange> changes) const override
    {
        if (m_isDown)
            throw StoreError("no answer");
        m_isDown = std::ranges::any_of(
            changes, [](const DocumentChange& change) { return change.document.collection.starts_with("7Guild"); });
        return AccessRules::CheckWrite(context, changes);
    }

private:
    mutable std::atomic<bool> m_isDown = false;
};

TEST_F(OutageTest, CreatedGuildOpensThoughNothingMoreCanBeRead)
{
    SignInAsGuest(std::make_shared<OutageAfterGuildSave>());
    Player().Profile().SetGoods(GoodsType::CRYSTAL, GameConstants::GuildCreateCost);
    auto& create = *Open<UIPopupGuildCreate>();
    create.Find<InputField>("GuildName/InputField").SetText("Owls");
    create.Find<Button>("BtnCreate").OnClick();
    Opened<UIPopupConfirm>()->Find<Button>("YesNo/BtnYes").OnClick();
    RunFor(5);
    EXPECT_FALSE(Opened<UIPopupGuildCreate>());
    ASSERT_TRUE(Opened<UIPopupGuild>());
    EXPECT_EQ(Opened<UIPopupGuild>()->Find<Text>("Tab1/TopInfo/TextName").GetText(), "Lv.1 Owls");
}

TEST_F(OutageTest, GuildChangeIsShownOnceSaved)
{
    CreateGuild();
    const auto* guild = Open<UIPopupGuild>();
    const auto& joinType = guild->Find<Text>("Tab1/MidInfo/TextDesc");
    auto& desc = guild->Find<InputField>("Tab1/TopInfo/InputField");
    const std::string before = joinType.GetText();
    DuringOutage([&] {
        guild->Find<Button>("Tab1/MidInfo/btnRight").OnClick();
        ExpectExplanation();
        EXPECT_EQ(joinType.GetText(), before);
        desc.SetText("Hoo");
        desc.EndEdit();
        ExpectExplanation();
    });
    RunFor(20);
    EXPECT_NE(joinType.GetText(), before);
    EXPECT_EQ(desc.GetText(), "Hoo");
}

// Some documents can't be read, by default the rankings.
class FailingReads : public AccessRules
{
public:
    Refusal CheckRead(const AccessContext& context, const DocumentReference& document, Document& content) const override
    {
        if (isDown && document.collection.find(collection) != std::string::npos) {
            ++requests;
            throw StoreError("no answer");
        }
        return AccessRules::CheckRead(context, document, content);
    }
    std::string collection = "Ranking"; // or a part of its name
    std::atomic<bool> isDown = false;
    mutable std::atomic<int> requests = 0;
};

class ReadOutageTest : public OutageTest
{
protected:
    void SetUp() override
    {
        OutageTest::SetUp();
        SignInAsGuest(rules);
        RunFor(1);
        UIManager::Instance().CloseScreens();
    }
    std::shared_ptr<FailingReads> rules = std::make_shared<FailingReads>();
};

TEST_F(ReadOutageTest, GuildRankingIsRequestedOnceForEachTap)
{
    CreateGuild();
    const auto* guild = Open<UIPopupGuild>();
    rules->isDown = true;
    guild->Find<Button>("Tab/Tab4").OnClick();
    RunFor(3);
    EXPECT_EQ(rules->requests, 1);
    guild->Find<Button>("TabSub/Tab2").OnClick();
    RunFor(3);
    EXPECT_EQ(rules->requests, 2);
}

TEST_F(ReadOutageTest, OpenScreensLoadAfterTheOutage)
{
    CreateGuild();
    const auto skip = [](std::chrono::seconds time) { Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + time); };
    const auto recover = [&] {
        rules->isDown = false;
        RunFor(7);
        skip(std::chrono::minutes(2));
        RunFor(2);
    };
    const auto* rankings = Open<UIPopupRanking>();
    RunFor(1);
    rules->isDown = true;
    rankings->Find<Button>("Tab/Tab3").OnClick();
    RunFor(1);
    EXPECT_TRUE(rankings->Find("TextDataLoading").IsActive());
    recover();
    EXPECT_FALSE(rankings->Find("TextDataLoading").IsActive());

    const auto* guild = Open<UIPopupGuild>();
    rules->isDown = true;
    guild->Find<Button>("Tab/Tab4").OnClick();
    RunFor(1);
    const auto isLoaded = [] { return Player().GuildWar().Ranking().GetLoadTime(GuildRankingType::THIS_WEEK) > 0; };
    EXPECT_FALSE(isLoaded());
    recover();
    EXPECT_TRUE(isLoaded());

    Open<UIPopupGuildDungeonWar>();
    RunFor(1);
    rules->collection = "Guild";
    rules->isDown = true;
    skip(std::chrono::days(1));
    RunFor(2);
    const auto isToday = [] {
        return Player().GuildWar().GetOpponent().GetMemberAt(0)->GetDay() == GameUtil::GetServerDateKey();
    };
    EXPECT_FALSE(isToday());
    recover();
    EXPECT_TRUE(isToday());

    rules->isDown = true;
    const SceneObject& guilds = Open<UIPopupGuildJoin>()->Find("Scroll View/Viewport/Content");
    RunFor(1);
    EXPECT_EQ(guilds.GetChildren().size(), 1u) << "the hidden template";
    recover();
    EXPECT_GT(guilds.GetChildren().size(), 1u);
}

TEST_F(ReadOutageTest, OutdatedGuildRankingIsRequestedUntilItLoads)
{
    CreateGuild();
    const auto* guild = Open<UIPopupGuild>();
    guild->Find<Button>("Tab/Tab4").OnClick();
    RunFor(1);
    Player().GuildWar().Ranking().GetList(GuildRankingType::THIS_WEEK) = {{.rank = 1, .guildName = "Owls"}};
    Application::Get().RunFrame(601);
    rules->isDown = true;
    for (int visits = 0; visits < 2; ++visits) {
        guild->Find<Button>("TabSub/Tab2").OnClick();
        RunFor(1);
        rules->requests = 0;
        guild->Find<Button>("TabSub/Tab1").OnClick();
        RunFor(1);
        EXPECT_EQ(rules->requests, 1) << visits;
    }
}

TEST_F(ReadOutageTest, RewardIsNotClaimedBeforeTheRankIsKnown)
{
    constexpr auto Arena = BattleType::ARENA;
    Player().Profile().SetStageBest(GameConstants::ArenaUnlockStage);
    const auto* rankings = Open<UIPopupRanking>();
    RunFor(1);
    rules->isDown = true;
    rankings->Find<Button>("Tab/Tab3").OnClick();
    RunFor(1);
    rankings->Find<Button>("MyRanking/btnReward").OnClick();
    RunFor(1);
    EXPECT_EQ(Player().Rankings().GetRewardDate(Arena), 0);
    rules->isDown = false;
    rankings->Find<Button>("MyRanking/btnReward").OnClick();
    RunFor(1);
    EXPECT_GT(Player().Rankings().GetRewardDate(Arena), 0);
}

TEST_F(OutageTest, AscensionResultShowsAscendedCardAfterOutage)
{
    const auto press = [](const View& screen, const char* button) { screen.Find<Button>(button).OnClick(); };
    const auto expectResult = [&](const UIPopupBase* result, const char* name, int id) {
        ASSERT_TRUE(result);
        EXPECT_EQ(result->Find<Text>(name).GetText(), GetText(id));
        UIManager::Instance().CloseScreens();
    };
    OwnedCharacter& hero = *Player().Characters().GetCharacter(40201);
    hero.SetQuantity(hero.GetTranscendCost());
    const auto* heroes = Open<UIPopupCharView>(hero);
    DuringOutage([&] {
        press(*heroes, "ButtonInfo/btnTranscend");
        ExpectExplanation();
        press(*heroes, "TopInfo/btnRight");
    });
    RunFor(5);
    expectResult(Opened<UIPopupCharTranscendResult>(), "UIPopupCharItem/TextName", hero.GetId());

    CostumeData& costume = *Player().Costumes().GetCostumes(hero.GetId()).GetOrder().front();
    costume.SetQuantity(1);
    hero.SetCostumeId(costume.GetCostumeId());
    Open<UIPopupCharView>(hero);
    const auto* costumes = Open<UIPopupCharViewCostume>();
    isTold = false; // a new outage
    const auto getPower = [] { return BattleModeManager::Get().GetTeam(TeamSide::PLAYER).GetPower(); };
    DuringOutage([&] {
        const double power = getPower();
        press(*costumes, "ButtonInfo/btnTranscend");
        EXPECT_GT(getPower(), power);
        ExpectExplanation();
        press(*costumes, "ButtonInfo/btnRight");
    });
    RunFor(5);
    expectResult(Opened<UIPopupCharCostumeTranscendResult>(), "UIPopupCharCostumeItem/TextName",
                 costume.GetCostumeId());
}

TEST_F(OutageTest, SharedRecordDoesntOpenChatAfterOutage)
{
    const auto* boast = Open<UIPopupBoast>("40 monsters");
    DuringOutage([&] {
        boast->Find<Button>("BtnOk").OnClick();
        ExpectExplanation();
        UIManager::Instance().CloseScreens();
    });
    RunFor(10);
    EXPECT_EQ(Player().Chat().GetChannel(ChatChannelType::WORLD).back().text, "40 monsters");
    EXPECT_EQ(UIManager::Instance().GetPopupCount(), 0);
}

} // namespace
} // namespace lantern
