// Purchase counts of the products that have a purchase limit.
#pragma once

#include "core/ShopTypes.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"

#include <cstdint>
#include <functional>
#include <map>
#include <vector>

namespace lantern {

class ShopProductRow;

class ShopPurchaseState : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Init();

    // Purchases in the product's current period, 0 without a limit. For a monthly product: its end date (yyyymmdd), on
    // which it no longer runs.
    std::int64_t GetBuyCount(int productId) const;
    void SetBuyCount(int productId, std::int64_t count);
    bool IsRunning(int productId) const; // whether a monthly product is active
    bool HasRecord(int productId) const { return m_counts.contains(productId); }
    bool IsSoldOut(const ShopProductRow& product) const;
    // How many more can be bought in this period; 1000 for a product without a limit.
    std::int64_t GetRemainingCount(const ShopProductRow& product) const;
    // Records a purchase. Activates a monthly product, or extends it by thirty days.
    void CountPurchase(const ShopProductRow& product, std::int64_t count = 1);
    static bool IsOnSale(const ShopProductRow& product); // today

    using Products = std::vector<std::reference_wrapper<const ShopProductRow>>;
    static Products FindProductsOnSale(ShopType category);
    Products FindGoodsOnSale(ShopType category) const; // the same, with sold-out products last

    bool HasAvailableFreeProduct(ShopType category) const; // free, or for watching an advert
    static bool HasProductOnSale(ShopType category);
    bool HasBoughtProduct50001() const; // the ad-free product
    bool HasCharacterCounter() const;   // advert summons left
    bool HasPetCounter() const;

    void ResetDaily(int lastDay);
    void ResetWeekly();
    void ResetMonthly();

    void VisitFields(DocumentFields& document);

private:
    void ResetCounts(ShopLimitType limit);

    std::map<int, std::int64_t> m_counts; // by product
};

} // namespace lantern
