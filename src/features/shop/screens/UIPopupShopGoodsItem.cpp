/*
 * Fills the card of a bundle and handles its buy button. Reset stores the product and derives the
 * texts, overlays and reward slots from it and from the purchase state. OnClickBuy works on that
 * stored product, so Reset must have run before a click.
 */
#include "features/shop/screens/UIPopupShopGoodsItem.h"

#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/shop/screens/ProductTexts.h"
#include "features/shop/screens/PurchaseManager.h"
#include "features/shop/screens/StorePrice.h"
#include "features/shop/screens/UIPopupShopTicketItem.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerData.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"
#include "ui/shared/StageUnlock.h"
#include "ui/shared/UIGoodsItem.h"

namespace lantern {

namespace {

constexpr size_t RewardSlots = 4;

} // namespace

void UIPopupShopGoodsItem::OnCreate()
{
    Bind("btnBuy", &UIPopupShopGoodsItem::OnClickBuy);
}

void UIPopupShopGoodsItem::Reset(const ShopProductRow& product)
{
    // Keeps only the address, so the row must outlive its use by the card.
    m_product = &product;
    const ShopPurchaseState& purchases = Player().ShopPurchases();
    const bool bOpen = IsStageReached(product.GetStage());
    const std::string stage = bOpen ? "" : GameUtil::Format(GetText(TextId::OpensAtStage), product.GetStage());

    SetText("TextTitle", GetText(product.GetId()));
    SetText("TextDesc", product.GetSubTextId() > 0 ? GetText(product.GetSubTextId()) : "");
    SetText("TextLimit", FormatPurchaseLimit(product));
    // An end date takes precedence here over the stage that opens the product; the stage text then
    // still appears in the overlay below.
    SetText("TextDate", product.GetDate() > 0 ? GameUtil::FormatRemainDate(product.GetDate()) : stage);
    SetShown("Dimmed", purchases.IsSoldOut(product));
    // Sold out wins over locked, so the two overlays never show together.
    SetShown("Stage", !purchases.IsSoldOut(product) && !bOpen);
    SetText("Stage/Text", stage);
    ShowBadges(*this, product);
    Find("btnBuy/Text").GetOrAddComponent<StorePrice>().Reset(product);
    SetShown("btnBuy/Noti", product.GetBuyType() == ShopBuyType::FREE && purchases.GetRemainingCount(product) > 0);
    ShowRewards();
}

// Fills the slots in the order of the rewards and hides the rest, as the card may have shown a
// longer bundle before. With 2 rewards, slots 3 and 4 are hidden; a fifth reward would have no
// slot.
void UIPopupShopGoodsItem::ShowRewards()
{
    const RewardList& rewards = m_product->GetRewards();
    for (size_t i = 0; i < RewardSlots; ++i) {
        SceneObject& slot = Find(fmt::format("Grid/Item ({})", i + 1));
        slot.SetActive(i < rewards.size());
        if (i >= rewards.size())
            continue;
        UIGoodsItem& item = slot.GetOrAddComponent<UIGoodsItem>();
        item.Reset(rewards[i]);
        if (m_product->GetProductType() == ShopType::CRYSTAL && (i == 1 || i == 2)) // bonus rewards
            item.ShowEventMark();
    }
}

Task<> UIPopupShopGoodsItem::OnClickBuy()
{
    const ShopProductRow& product = *m_product;
    // Checked again at the click, because the button stays bound on sold-out and locked cards.
    if (Player().ShopPurchases().GetRemainingCount(product) <= 0 || !IsStageReached(product.GetStage()))
        co_return;
    if (product.GetBuyType() == ShopBuyType::CASH)
        PurchaseManager::Instance().Buy(product.GetId());
    else if (product.GetBuyType() == ShopBuyType::FREE)
        co_await UIPopupShopTicketItem::BuyCountAsync(product, 1);
}

} // namespace lantern
