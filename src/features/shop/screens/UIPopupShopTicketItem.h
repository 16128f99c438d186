// Small card of a product that is bought with an in-game currency, for watching an advert, or free.
#pragma once

#include "engine/async/Task.h"
#include "ui/View.h"

#include <cstdint>

namespace lantern {

class ShopProductRow;

class UIPopupShopTicketItem : public View
{
public:
    void Reset(const ShopProductRow& product);

    void OnCreate() override;

    // Buys the product `count` times. Shows a message if the player can't afford it.
    static Task<> BuyCountAsync(const ShopProductRow& product, std::int64_t count);

private:
    Task<> OnClickBuy();

    const ShopProductRow* m_product = nullptr;
};

} // namespace lantern
