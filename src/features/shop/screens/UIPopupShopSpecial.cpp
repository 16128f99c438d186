/*
 * Lists the special offers that are on sale as bundle cards in a single scrolling list. Show
 * fetches the offers anew each time, so a refresh after a purchase also updates which ones are
 * listed, and then renews the dots.
 */
#include "features/shop/screens/UIPopupShopSpecial.h"

#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIPopupShopSpecial);

void UIPopupShopSpecial::OnCreate()
{
    m_offers.Create(*this, "Scroll View/Viewport/Content/UIPopupShopGoodsItem",
                    {.pitch = 450, .minLength = 1350, .scrollTime = 0});
}

void UIPopupShopSpecial::Show(ListScroll scroll)
{
    m_offers.Fill(
        Player().ShopPurchases().FindGoodsOnSale(ShopType::SPECIAL_SHOP),
        [](UIPopupShopGoodsItem& card, const ShopProductRow& offer) { card.Reset(offer); }, scroll);
    Player().Host().RefreshDots();
}

} // namespace lantern
