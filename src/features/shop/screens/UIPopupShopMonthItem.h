// A product that runs for thirty days: what it gives at once, and what on every day.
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
    void OnClickBuy(); // while it runs, too: then it runs longer

    const ShopProductRow* m_product = nullptr;
};

} // namespace lantern
