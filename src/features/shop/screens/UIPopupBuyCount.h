// Asks how many of a product to buy, from 1 up. Shows the total amount and price.
#pragma once

#include "core/GoodsTypes.h"
#include "ui/UIPopupBase.h"

#include <cstdint>

namespace lantern {

class ShopProductRow;

class UIPopupBuyCount : public UIPopupBase
{
public:
    void Reset(const ShopProductRow& product, GoodsType currency, std::int64_t maxCount);
    void Refresh() override;

    void OnCreate() override;

private:
    void SetCount(std::int64_t count);
    void OnClickMin() { SetCount(1); }
    void OnClickMax() { SetCount(m_nCountMax); }
    void OnClickCheck(); // BuyCountOption, which only UIPopupBuyDungeon follows; here the count starts at 1
    void OnClickOk();

    const ShopProductRow* m_product = nullptr;
    std::int64_t m_nCount = 1;
    std::int64_t m_nCountMax = 1;
};

} // namespace lantern
