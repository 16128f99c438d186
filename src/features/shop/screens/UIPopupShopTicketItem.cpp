/*
 * Fills the small product cards and carries out purchases with in-game currencies, adverts or
 * nothing at all. OnClickBuy sorts out the kind of price: free and advert products go straight to
 * BuyCountAsync, the nickname opens its own screen, and the rest open a popup to choose the count.
 * BuyCountAsync is static because the bundle cards use it too; it checks the limit and the balance
 * again, then charges, counts and grants in one step.
 */
#include "features/shop/screens/UIPopupShopTicketItem.h"

#include "cloud/CloudStoreService.h"
#include "core/constants/Assets.h"
#include "core/constants/Social.h"
#include "core/GameNumber.h"
#include "core/GoodsInfo.h"
#include "core/LogUtil.h"
#include "core/TextId.h"
#include "features/shop/screens/AdmobManager.h"
#include "features/shop/screens/ProductTexts.h"
#include "features/shop/screens/UIPopupBuyCount.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerProfile.h"
#include "player/RewardGrant.h"
#include "tables/TableManager.h"
#include "ui/shared/IconLabel.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

#include <algorithm>

namespace lantern {

namespace {

// Currency of a price; NONE for kinds of prices that these cards don't support.
GoodsType FindCurrency(ShopBuyType type)
{
    switch (type) {
    // FREE and AD need a currency too, or OnClickBuy would turn them away as unsupported.
    // BuyCountAsync charges the price of the row in it, so such rows cost nothing only with a
    // price of 0.
    case ShopBuyType::FREE:
    case ShopBuyType::AD:
    case ShopBuyType::CRYSTAL:
        return GoodsType::CRYSTAL;
    case ShopBuyType::MILEAGE:
        return GoodsType::MILEAGE;
    case ShopBuyType::CLOVER:
        return GoodsType::CLOVER_TICKET;
    case ShopBuyType::GOLDEN_KEY:
        return GoodsType::GOLDEN_KEY;
    case ShopBuyType::DICE_POINT:
        return GoodsType::DICE_POINT;
    case ShopBuyType::GUILD_COIN:
        return GoodsType::GUILD_COIN;
    case ShopBuyType::REPEAT_EVENT:
        return GoodsType::REPEAT_EVENT;
    case ShopBuyType::DAILY_DUNGEON_COIN:
        return GoodsType::DAILY_DUNGEON_COIN;
    default:
        return GoodsType::NONE;
    }
}

double GetBalance(const ShopProductRow& product)
{
    return Player().Profile().GetGoods(FindCurrency(product.GetBuyType()));
}

// Changing the nickname has its own screen and price.
void OpenNickName()
{
    if (Player().Profile().GetNickName() == GameConstants::DefaultNickName)
        return ShowMessage(TextId::FinishGuideFirst, 2);
    UIManager::Instance().OpenScreen(PopupId::UIPopupNickName);
}

} // namespace

void UIPopupShopTicketItem::OnCreate()
{
    Bind("btnBuy", &UIPopupShopTicketItem::OnClickBuy);
}

void UIPopupShopTicketItem::Reset(const ShopProductRow& product)
{
    m_product = &product;
    const ShopPurchaseState& purchases = Player().ShopPurchases();
    const ShopBuyType price = product.GetBuyType();
    // After the purchase of product 50001, advert products count as free: no advert, the text FREE
    // and no icon.
    const bool bAdvert = price == ShopBuyType::AD && !purchases.HasBoughtProduct50001();
    const bool bFree = price == ShopBuyType::FREE || (price == ShopBuyType::AD && !bAdvert);

    SetText("TextTitle", GetText(product.GetId()));
    SetText("TextLimit", FormatPurchaseLimit(product));
    SetShown("Dimmed", purchases.IsSoldOut(product));
    SetText("Dimmed/Text", GetText(TextId::SoldOut));
    SetShown("Noti", (bFree || bAdvert) && purchases.GetRemainingCount(product) > 0);

    SetText("btnBuy/Text", bFree     ? "FREE"
                           : bAdvert ? GetText(TextId::ButtonWatchAd)
                                     : GameUtil::FormatThousands(product.GetBuyPrice()));
    SetShown("btnBuy/Icon", !bFree);
    if (!bFree)
        Find<Image>("btnBuy/Icon")
            .SetSprite(
                GetSprite(bAdvert ? GameConstants::IconShopAd : GameUtil::GetGoodsIconName(FindCurrency(price))));
    CentreIconLabel(Find("btnBuy"));
    if (!product.GetRewards().empty())
        Find("UIGoodsItem").GetOrAddComponent<UIGoodsItem>().Reset(product.GetRewards().front());
}

Task<> UIPopupShopTicketItem::OnClickBuy()
{
    const ShopProductRow& product = *m_product; // the card may show another product later
    const ShopPurchaseState& purchases = Player().ShopPurchases();
    // Also stops prices in real money, which have no case in FindCurrency.
    if (FindCurrency(product.GetBuyType()) == GoodsType::NONE)
        co_return LogUtil::Log("상품 타입이 설정 안되었음!");
    if (purchases.GetRemainingCount(product) <= 0)
        co_return;
    // Checks the price of a single one, so the count popup never opens for a player who can't
    // afford any.
    if (GetBalance(product) < product.GetBuyPrice())
        co_return UIManager::Instance().ShowPopupOK(GetText(TextId::NotEnough));

    switch (product.GetBuyType()) {
    case ShopBuyType::AD:
        if (!purchases.HasBoughtProduct50001()) {
            // The order matters: no advert starts when the check before it fails. Only a watched
            // advert leads to a purchase, of one piece.
            const bool bWatched =
                Player().Host().CheckWorldReachable() && co_await AdmobManager::Instance().ShowAsync();
            if (bWatched)
                co_await BuyCountAsync(product, 1);
            co_return;
        }
        // With product 50001 an advert product is bought like a free one, all remaining pieces
        // together.
        [[fallthrough]];
    case ShopBuyType::FREE: // buys all remaining ones at once
        co_return co_await BuyCountAsync(product, purchases.GetRemainingCount(product));
    default:
        break;
    }
    // Must come before the count popup, since a nickname isn't bought by the piece.
    if (!product.GetRewards().empty() && product.GetRewards().front().GetGoodsType() == GoodsType::NICKNAME)
        co_return OpenNickName();
    // A balance of 2500 and a price of 300 give 8; with 5 remaining the popup gets 5. The max
    // avoids a division by zero when the price is 0.
    const auto affordable = static_cast<std::int64_t>(GetBalance(product) / std::max(product.GetBuyPrice(), 1));
    Open<UIPopupBuyCount>(product, FindCurrency(product.GetBuyType()),
                          std::min(purchases.GetRemainingCount(product), affordable));
}

Task<> UIPopupShopTicketItem::BuyCountAsync(const ShopProductRow& product, std::int64_t count)
{
    ShopPurchaseState& purchases = Player().ShopPurchases();
    // The limit is checked here again because callers may have waited for an advert or the
    // player's choice. A count out of range ends without a message.
    if (count < 1 || count > purchases.GetRemainingCount(product))
        co_return;
    // Multiplies as double, since price times count may not fit an int.
    const double price = static_cast<double>(product.GetBuyPrice()) * static_cast<double>(count);
    if (GetBalance(product) < price)
        co_return UIManager::Instance().ShowPopupOK(GetText(TextId::NotEnough));

    // Works on a copy, so the row of the table keeps its amounts. Both ends of the range are
    // scaled: 2 to 5 pieces bought 3 times become 6 to 15.
    RewardList rewards = product.GetRewards();
    for (RewardEntry& reward : rewards) {
        reward.SetMinCount(reward.GetMinCount() * count);
        reward.SetMaxCount(reward.GetMaxCount() * count);
    }
    // The charge, the count and the grant run in one callback with no wait between them. The
    // references stay valid because this coroutine waits for the result, which replaces the scaled
    // rewards with those granted.
    rewards = co_await Player().Host().DrawAsync([&purchases, &product, rewards, count, price](DrawTransaction&) {
        Player().Profile().AddGoods(FindCurrency(product.GetBuyType()), -price);
        purchases.CountPurchase(product, count);
        return GrantRewards(Player(), rewards, RewardAddType::USER_SHOP);
    });
    Player().Host().ShowPopupBuyComplete(std::move(rewards));
}

} // namespace lantern
