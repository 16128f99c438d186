/*
 * Fills the card of a monthly product and passes its purchase on to PurchaseManager. The first
 * reward of the product selects an entry of a fixed table, which supplies the description and the
 * two rewards to display. The purchase state tells whether the product is running and until when.
 */
#include "features/shop/screens/UIPopupShopMonthItem.h"

#include "core/constants/Events.h"
#include "core/GameDate.h"
#include "core/GameNumber.h"
#include "core/GoodsTypes.h"
#include "core/TextId.h"
#include "features/shop/screens/ProductTexts.h"
#include "features/shop/screens/PurchaseManager.h"
#include "features/shop/screens/StorePrice.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerData.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"
#include "ui/shared/UIGoodsItem.h"

#include <algorithm>

namespace lantern {

namespace {

// What the card says about one kind of monthly product. The type is the key, compared with the
// first reward of the product.
struct MonthlyKind
{
    GoodsType type;
    TextId text;
    TextId delivery;
    RewardEntry atOnce;
    RewardEntry everyDay;
};

// Returns null when the product has no rewards or its first one is of another type; NONE matches
// no entry. A first reward of MONTH_DUNGEON gives 20000 CRYSTAL at once and 10 GOLDEN_KEY every
// day. The table is static, so the returned pointer stays valid.
const MonthlyKind* FindKind(const ShopProductRow& product)
{
    using enum GoodsType;
    static const MonthlyKind kinds[] = {
        {MONTH_CRYSTAL, TextId::MonthlyCrystalsInfo, TextId::DeliveredByMail, {CRYSTAL, 10000}, {CRYSTAL, 6000}},
        {MONTH_DUNGEON, TextId::MonthlyKeysInfo, TextId::DeliveredByMail, {CRYSTAL, 20000}, {GOLDEN_KEY, 10}},
        {MONTH_HOTTIME,
         TextId::MonthlyLanternHourInfo,
         TextId::WorksByItself,
         {CRYSTAL, GameConstants::HotTimeCrystal},
         {MONTH_HOTTIME, 1, 2, 2}}};
    const RewardList& rewards = product.GetRewards();
    const auto found =
        std::ranges::find(kinds, rewards.empty() ? NONE : rewards.front().GetGoodsType(), &MonthlyKind::type);
    return found != std::end(kinds) ? found : nullptr;
}

} // namespace

void UIPopupShopMonthItem::OnCreate()
{
    Bind("btnBuy", &UIPopupShopMonthItem::OnClickBuy);
}

void UIPopupShopMonthItem::Reset(const ShopProductRow& product)
{
    m_product = &product;
    SetText("TextTitle", GetText(product.GetId()));
    SetText("TextDesc", product.GetSubTextId() > 0 ? GetText(product.GetSubTextId()) : "");
    ShowBadges(*this, product);
    Find("btnBuy/Text").GetOrAddComponent<StorePrice>().Reset(product);

    const MonthlyKind* kind = FindKind(product);
    // Without a known kind both reward areas are hidden, so what an earlier product left in them
    // can't be seen.
    SetShown("Item", kind);
    SetShown("Grid", kind);
    if (kind) {
        SetText("TextDescSub", GetText(kind->text));
        SetText("TextDescReceive", GetText(kind->delivery));
        Find("Item").GetOrAddComponent<UIGoodsItem>().Reset(kind->atOnce);
        Find("Grid/Item (1)").GetOrAddComponent<UIGoodsItem>().Reset(kind->everyDay);
    }

    // For monthly products the buy count is read as the date key of the end, not as a number of
    // purchases.
    const auto endDate = static_cast<int>(Player().ShopPurchases().GetBuyCount(product.GetId()));
    SetShown("Dimmed", Player().ShopPurchases().IsRunning(product.GetId()));
    SetText("Dimmed/Text", GameUtil::Format(GetText(TextId::DaysLeft), GameUtil::GetDaysUntilDateKey(endDate)));
}

void UIPopupShopMonthItem::OnClickBuy()
{
    PurchaseManager::Instance().Buy(m_product->GetId());
}

} // namespace lantern
