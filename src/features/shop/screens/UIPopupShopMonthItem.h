// Card of a monthly product, with its immediate and its daily rewards.
#pragma once

#include "ui/View.h"

namespace lantern {

class ShopProductRow;

class UIPopupShopMonthItem : public View
{
public:
    void Reset(const ShopProductRow& product);

    void OnCreate() override;

private:
    void OnClickBuy(); // also while it is active: that extends it

    const ShopProductRow* m_product = nullptr;
};

} // namespace lantern
