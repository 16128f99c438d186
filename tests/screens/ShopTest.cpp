// The shop, for players who look at it and for those who only tap rapidly.
#include "core/TextId.h"
#include "engine/ui/ScrollView.h"
#include "features/shop/EventPassProgress.h"
#include "features/shop/screens/UIPopupBuyCount.h"
#include "features/shop/screens/UIPopupPass.h"
#include "features/shop/screens/UIPopupShopGoodsItem.h"
#include "GameFixture.h"
#include "player/PlayerProfile.h"
#include "player/ServerConfig.h"
#include "tables/TableManager.h"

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

// The quantity dialog has its button where the product's was.
TEST_F(GameFixture, RapidTapsInShopBuyNothing)
{
    UIManager& ui = UIManager::Instance();
    ui.OpenScreen(PopupId::UIPopupShop);
    ui.GetOpenPopup(PopupId::UIPopupShop)->Find<Button>("TabMain/Scroll View/Viewport/Content/Tab6").OnClick();
    RunFor(1);
    const Vec2 place{-230, -315};
    for (int tap = 0; tap < 9; ++tap) {
        Tap(place);
        RunFor(0.3);
        EXPECT_TRUE(Opened<UIPopupBuyCount>());
    }
    RunFor(1);
    Tap(place);
    EXPECT_FALSE(Opened<UIPopupBuyCount>());
}

} // namespace
} // namespace lantern
