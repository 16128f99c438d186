// A small stall: one thing for a currency of the game, for an advert, or free.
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

    // Pays, and gives it so many times. Says so when the player can't pay.
    static Task<> BuyCountAsync(const ShopProductRow& product, std::int64_t count);

private:
    Task<> OnClickBuy();

    const ShopProductRow* m_product = nullptr;
};

} // namespace lantern
