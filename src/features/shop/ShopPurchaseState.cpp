/*
 * Keeps one number per limited product, with two meanings: a purchase count for ordinary products
 * and an end date for monthly ones. Init creates the records, and after that a read without a
 * record gives 0 and a write without one is ignored. CountPurchase chooses the meaning by limit
 * type, and the periodic resets clear only counts of their own type. The on-sale checks use the
 * product tables and today's date.
 */
#include "features/shop/ShopPurchaseState.h"

#include "core/constants/Chance.h"
#include "core/constants/Events.h"
#include "core/constants/UnlockStages.h"
#include "core/GameDate.h"
#include "features/characters/CharacterCollection.h"
#include "features/events/PostBox.h"
#include "features/pets/PetCollection.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "player/shared/Growth.h"
#include "player/shared/StableSort.h"
#include "tables/TableManager.h"

#include <algorithm>

namespace lantern {

namespace {

constexpr int ProductIdNoAds = 50001;
constexpr std::int64_t MaxAtOnce = 1000;

} // namespace

// Has to run before VisitFields, which visits only the ids entered here.
void ShopPurchaseState::Init()
{
    m_counts.clear();
    for (const ShopType category : EnumMembers<ShopType>())
        for (const ShopProductRow& product : Tables().GetShopProducts(category))
            if (product.GetLimitType() != ShopLimitType::NONE)
                m_counts[product.GetId()] = 0;
}

std::int64_t ShopPurchaseState::GetBuyCount(int productId) const
{
    const auto found = m_counts.find(productId);
    return found != m_counts.end() ? found->second : 0;
}

// Ignoring unknown ids keeps products without a limit out of the map, so CountPurchase can be
// called for them too.
void ShopPurchaseState::SetBuyCount(int productId, std::int64_t count)
{
    if (const auto found = m_counts.find(productId); found != m_counts.end())
        found->second = count;
}

bool ShopPurchaseState::IsRunning(int productId) const
{
    // Date keys in yyyymmdd form sort by day when compared as plain numbers. A product that was
    // never bought has 0 and isn't running.
    return GetBuyCount(productId) > GameUtil::GetServerDateKey();
}

bool ShopPurchaseState::IsSoldOut(const ShopProductRow& product) const
{
    return product.GetLimitType() != ShopLimitType::NONE && GetBuyCount(product.GetId()) == product.GetLimitCount();
}

std::int64_t ShopPurchaseState::GetRemainingCount(const ShopProductRow& product) const
{
    if (product.GetLimitType() == ShopLimitType::NONE)
        return MaxAtOnce;
    // With a limit of 3 and a count of 5 this gives 0, not -2.
    return std::max<std::int64_t>(0, product.GetLimitCount() - GetBuyCount(product.GetId()));
}

void ShopPurchaseState::CountPurchase(const ShopProductRow& product, std::int64_t count)
{
    // For a monthly product this is its end date, not a count. A running one is extended from that
    // date, so the days left aren't lost, while an expired one starts afresh. The count argument
    // has no effect on monthly products, so one call adds one period.
    const std::int64_t before = GetBuyCount(product.GetId());
    if (product.GetLimitType() != ShopLimitType::MONTH_PACK)
        return SetBuyCount(product.GetId(), before + count);
    SetBuyCount(product.GetId(), IsRunning(product.GetId()) ? GameUtil::GetExtendedEndDate(static_cast<int>(before))
                                                            : GameUtil::GetPostExpiryDate());
}

bool ShopPurchaseState::IsOnSale(const ShopProductRow& product)
{
    return DateWindow{0, product.GetDate()}.Contains(GameUtil::GetServerDateKey());
}

ShopPurchaseState::Products ShopPurchaseState::FindProductsOnSale(ShopType category)
{
    // The entries refer to table rows rather than copying them, so a list must not outlive the
    // tables.
    Products products;
    std::ranges::copy_if(Tables().GetShopProducts(category), std::back_inserter(products),
                         &ShopPurchaseState::IsOnSale);
    return products;
}

ShopPurchaseState::Products ShopPurchaseState::FindGoodsOnSale(ShopType category) const
{
    Products products = FindProductsOnSale(category);
    // Only an available product ranks before a sold-out one and all other pairs tie, so the stable
    // sort keeps table order within both groups. With A and C sold out, A, B, C, D becomes B, D,
    // A, C.
    StableSort(products, [this](const ShopProductRow& one, const ShopProductRow& other) {
        return !IsSoldOut(one) && IsSoldOut(other);
    });
    return products;
}

bool ShopPurchaseState::HasAvailableFreeProduct(ShopType category) const
{
    return std::ranges::any_of(Tables().GetShopProducts(category), [this](const ShopProductRow& product) {
        const bool bFree = product.GetBuyType() == ShopBuyType::FREE || product.GetBuyType() == ShopBuyType::AD;
        // The record test leaves out products without a limit: their count always reads as 0, so
        // it can't tell whether today's offer was used.
        return bFree && HasRecord(product.GetId()) && GetBuyCount(product.GetId()) < product.GetLimitCount() &&
               IsOnSale(product);
    });
}

bool ShopPurchaseState::HasProductOnSale(ShopType category)
{
    return std::ranges::any_of(Tables().GetShopProducts(category), &ShopPurchaseState::IsOnSale);
}

bool ShopPurchaseState::HasBoughtProduct50001() const
{
    return GetBuyCount(ProductIdNoAds) > 0;
}

bool ShopPurchaseState::HasCharacterCounter() const
{
    return Player().Characters().GetAdSummonCount() > 0;
}

bool ShopPurchaseState::HasPetCounter() const
{
    // The stage is tested as well because ResetDaily fills the pet counter even before pets are
    // unlocked.
    return Player().Profile().GetStageBest() >= GameConstants::PetUnlockStage && Player().Pets().GetAdSummonCount() > 0;
}

// Monthly products have the limit type MONTH_PACK, which none of the callers pass, so their end
// dates survive the daily, weekly and monthly resets. An id without a table row keeps its count.
void ShopPurchaseState::ResetCounts(ShopLimitType limit)
{
    for (auto& [productId, count] : m_counts) {
        const ShopProductRow* product = Tables().GetShopProduct(productId);
        if (product && product->GetLimitType() == limit)
            count = 0;
    }
}

// End dates are compared with lastDay, which must be a date key too, and not with today. That way
// a product that ran out between the two still passes the test, while one that had ended by
// lastDay doesn't.
void ShopPurchaseState::ResetDaily(int lastDay)
{
    ResetCounts(ShopLimitType::DAY);
    // A product that expired while the player was away sends one last mail.
    if (GetBuyCount(GameConstants::ProductIdMonthCrystal) > lastDay)
        Player().PostBox().AddMonthlyProductMails(PostMailKind::MONTH_CRYSTAL, false);
    if (GetBuyCount(GameConstants::ProductIdMonthDungeon) > lastDay)
        Player().PostBox().AddMonthlyProductMails(PostMailKind::MONTH_DUNGEON, false);
    // Sets the counters instead of adding to them, so unused advert summons don't carry over.
    Player().Characters().SetAdSummonCount(GameConstants::DailyAdSummonCount);
    Player().Pets().SetAdSummonCount(GameConstants::DailyAdSummonCount);
}

void ShopPurchaseState::ResetWeekly()
{
    ResetCounts(ShopLimitType::WEEKLY);
}

void ShopPurchaseState::ResetMonthly()
{
    ResetCounts(ShopLimitType::MONTH);
}

void ShopPurchaseState::VisitFields(DocumentFields& document)
{
    document.Map("Shop", [this](DocumentFields& fields) {
        for (auto& [productId, count] : m_counts)
            fields.Map(productId, [&count](DocumentFields& product) { product.Required("Value", count); });
    });
}

} // namespace lantern
