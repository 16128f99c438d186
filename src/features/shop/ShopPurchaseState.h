// How often the player has bought each product that has a limit.
#pragma once

#include "core/GoodsTypes.h"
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

    // Purchases in the product's period; of a monthly product the last day on which it runs (yyyymmdd). Products
    // without a limit aren't counted: 0.
    std::int64_t GetBuyCount(int productId) const;
    void SetBuyCount(int productId, std::int64_t count);
    bool IsRunning(int productId) const; // a monthly product
    bool HasRecord(int productId) const { return m_counts.contains(productId); }
    bool IsSoldOut(const ShopProductRow& product) const;
    // How many more may be bought in this period, a thousand of a product without a limit.
    std::int64_t GetLeft(const ShopProductRow& product) const;
    // It has been bought. A monthly product runs from now on, or thirty days longer.
    void CountPurchase(const ShopProductRow& product, std::int64_t count = 1);
    static bool IsOnSale(const ShopProductRow& product); // today

    using Products = std::vector<std::reference_wrapper<const ShopProductRow>>;
    static Products FindProductsOnSale(ShopType category);
    Products FindGoodsOnSale(ShopType category) const; // the same, with what is sold out behind all others

    bool HasAvailableFreeProduct(ShopType category) const; // or one for an advert
    static bool HasProductOnSale(ShopType category);
    bool HasBoughtProduct50001() const; // no adverts any more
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
