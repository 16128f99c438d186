// The shop, its passes, and the quantity dialog.
#include "core/GoodsInfo.h"
#include "core/TextId.h"
#include "engine/ui/ScrollView.h"
#include "features/shop/EventPassProgress.h"
#include "features/shop/screens/UIPopupBuyCount.h"
#include "features/shop/screens/UIPopupPass.h"
#include "features/shop/screens/UIPopupShopGoodsItem.h"
#include "features/shop/ShopPurchaseState.h"
#include "GameFixture.h"
#include "player/PlayerProfile.h"
#include "player/RewardGrant.h"
#include "player/ServerConfig.h"
#include "tables/TableManager.h"
#include "ui/messages/UIPopupBuyComplete.h"

namespace lantern {
namespace {

TEST_F(GameFixture, ShopItemSaysWhyItCantBeBought)
{
    constexpr int PaidFromStage200 = 50011;
    auto& card = Layouts::Get()
                     .Create("Items/UIPopupShopGoodsItem", Scene::Get().GetRoot())
                     .GetOrAddComponent<UIPopupShopGoodsItem>();
    struct Case
    {
        std::int64_t bestStage;
        bool bForSale;
        const char* date;
    };
    for (const Case& now : {Case{199, true, "Opens at stage 200"}, Case{200, true, ""}, Case{200, false, ""}}) {
        Player().Profile().SetStageBest(now.bestStage);
        Player().ServerConfig().SetPracticeShop(now.bForSale);
        card.Reset(*Tables().GetShopProduct(PaidFromStage200));
        EXPECT_EQ(card.Find<Text>("TextDate").GetText(), now.date);
        EXPECT_EQ(card.Find("Stage").IsActiveSelf(), now.bestStage < 200);
        EXPECT_EQ(card.Find("btnBuy/Dimmed").IsActiveSelf(), !now.bForSale);
        EXPECT_EQ(card.Find<Text>("btnBuy/Text").GetText() == GetText(TextId::NotForSale), !now.bForSale);
    }
    Player().ServerConfig().SetPracticeShop(true);
}

TEST_F(GameFixture, PassOpensAtTheFirstClaimableTab)
{
    Player().Profile().SetLevel(4000);
    for (const auto& [opened, scroll] : {std::pair(PassType::LEVEL3, 340.0f), {PassType::LEVEL5, 740.0f}}) {
        for (int pass = ToInt(PassType::LEVEL1); pass < ToInt(opened); ++pass)
            Player().PassProgress().ReceiveAll(static_cast<PassType>(pass));
        auto* screen = Open<UIPopupPass>();
        RunFor(0.2);
        EXPECT_EQ(screen->Find<ScrollView>("TabLevel/Scroll View").GetScroll(),
                  scroll); // behind a bit of the one before
    }
}

TEST_F(GameFixture, PassShowsTwoStepsBeforeTheLastReachedOne)
{
    constexpr float StepHeight = 205;
    Player().Profile().SetLevel(520); // the sixth step of the second pass
    const auto* screen = Open<UIPopupPass>();
    EXPECT_EQ(screen->Find<ScrollView>("Scroll View").GetScroll(), 3 * StepHeight);
}

TEST_F(GameFixture, SelectingLevelPassKeepsScrollPositionOfStagePasses)
{
    const auto* screen = Open<UIPopupPass>();
    RunFor(0.2);
    auto& stages = screen->Find<ScrollView>("TabStage/Scroll View");
    stages.SetScroll(300);
    screen->Find<Button>("TabLevel/Scroll View/Viewport/Content/Tab (1)").OnClick();
    RunFor(0.2);
    EXPECT_EQ(stages.GetScroll(), 300);
}

TEST_F(GameFixture, TappingSelectedTabKeepsScrollPosition)
{
    const auto* screen = Open<UIPopupPass>();
    auto& tab = screen->Find<Button>("TabLevel/Scroll View/Viewport/Content/Tab (1)");
    tab.OnClick();
    RunFor(0.2);
    auto& steps = screen->Find<ScrollView>("Scroll View");
    steps.SetScroll(100);
    tab.OnClick();
    RunFor(0.2);
    EXPECT_EQ(steps.GetScroll(), 100);
}

TEST_F(GameFixture, AdFreeProductRaisesStatsAtOnce)
{
    constexpr int AdFree = 50001;
    const BattleUnit* hero = BattleModeManager::Get().GetTeam(TeamSide::PLAYER).FindUnitBySlot(0);
    ASSERT_TRUE(hero);
    const StatBlock before = hero->GetStats();
    Player().ShopPurchases().SetBuyCount(AdFree, 1);
    GrantRewards(Player(), Tables().GetShopProduct(AdFree)->GetRewards(), RewardAddType::USER_SHOP);
    for (const StatType stat : {StatType::ATTACK, StatType::HP})
        EXPECT_GT(hero->GetStats()[stat], before[stat]);
}

// All shops whose prices open the quantity dialog.
class QuantityDialogTest : public GameFixture
{
protected:
    struct Shop
    {
        PopupId screen;
        std::vector<const char*> tabs;
    };

    void SetUp() override
    {
        GameFixture::SetUp();
        SignInAsGuest();
        LoadPlayer(Player(), ReadProgress("late"));
        for (const GoodsType goods : EnumMembers<GoodsType>())
            if (GetGoodsInfo(goods).inProfile)
                Player().Profile().SetGoods(goods, 1e6);
        EXPECT_TRUE(Await(Cloud().Guild().CreateAsync(0, "Owls", "", GuildJoinType::FREE)));
    }

    static const View& GetScreen(const Shop& shop) { return *UIManager::Instance().GetOpenPopup(shop.screen); }

    // Price buttons, without those of free products and adverts.
    std::vector<const SceneObject*> OpenPrices(const Shop& shop)
    {
        UIManager::Instance().CloseScreens();
        UIManager::Instance().OpenScreen(shop.screen);
        for (const char* tab : shop.tabs)
            GetScreen(shop).Find<Button>(tab).OnClick();
        RunFor(1);
        std::vector<const SceneObject*> prices;
        FindPrices(GetScreen(shop).GetObject(), prices);
        return prices;
    }

private:
    static void FindPrices(const SceneObject& object, std::vector<const SceneObject*>& prices)
    {
        if (!object.IsActive())
            return;
        if (object.GetName() == "UIPopupShopTicketItem" && !object.Find("Noti")->IsActive() &&
            !object.Find("Dimmed")->IsActive())
            prices.push_back(object.Find("btnBuy"));
        for (const auto& child : object.GetChildren())
            FindPrices(*child, prices);
    }
};

TEST_F(QuantityDialogTest, PriceThenConfirmationBuysButDoubleTapOnPriceDoesNot)
{
    const Shop shops[] = {
        {PopupId::UIPopupShop, {"TabMain/Scroll View/Viewport/Content/Tab4"}},
        {PopupId::UIPopupShop, {"TabMain/Scroll View/Viewport/Content/Tab6"}},
        {PopupId::UIPopupClover, {"TabMain/Tab2"}},
        {PopupId::UIPopupDungeon, {"Tab/Scroll View/Viewport/Content/Tab4"}},
        {PopupId::UIPopupDungeon, {"Tab/Scroll View/Viewport/Content/Tab5", "Tab5/TabSub/Tab4"}},
        {PopupId::UIPopupDice, {"Tab/Tab3"}},
        {PopupId::UIPopupGuild, {"Tab/Tab3"}},
        {PopupId::UIPopupRepeatEvent, {"Tab/Tab2"}},
    };
    double pause = 0.3;
    for (const Shop& shop : shops) {
        int bought = 0;
        for (const SceneObject* price : OpenPrices(shop)) {
            const Vec2 position = price->GetCanvasPosition();
            pause = pause < 0.5 ? 0.8 : 0.3;
            SCOPED_TRACE(fmt::format("{} {}, price at {},{}, pauses of {:.1f} s", EnumName(shop.screen),
                                     shop.tabs.back(), position.x, position.y, pause));
            Tap(position);
            RunFor(pause);
            auto* dialog = Opened<UIPopupBuyCount>();
            if (!dialog) // a name change has no quantity
                continue;
            const std::string count = dialog->Find<Text>("Mid/Text/Text").GetText();
            Tap(position);
            RunFor(1);
            EXPECT_TRUE(dialog->IsOpen());
            EXPECT_EQ(dialog->Find<Text>("Mid/Text/Text").GetText(), count);
            dialog->OnClickEsc();
            RunFor(1);

            Tap(position);
            RunFor(pause);
            Tap(dialog->Find("BtnOk").GetCanvasPosition());
            RunFor(0.5);
            auto* complete = Opened<UIPopupBuyComplete>();
            ASSERT_TRUE(complete);
            complete->OnClickEsc();
            RunFor(1);
            ++bought;
        }
        EXPECT_GT(bought, 1) << EnumName(shop.screen) << " " << shop.tabs.back();
    }
}

} // namespace
} // namespace lantern
