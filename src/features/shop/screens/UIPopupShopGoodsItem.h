// Card of a bundle in the shop: its contents and its price in money, or "free".
#pragma once

#include "engine/async/Task.h"
#include "ui/View.h"

namespace lantern {

class ShopProductRow;

class UIPopupShopGoodsItem : public View
{
public:
    void Reset(const ShopProductRow& product);

    void OnCreate() override;

private:
    void ShowRewards();
    Task<> OnClickBuy();

    const ShopProductRow* m_product = nullptr;
};

} // namespace lantern
