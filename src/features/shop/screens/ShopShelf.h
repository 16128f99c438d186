// The stalls of one shelf, three in a row. It drives "Scroll View" of any screen or page that has one with such a stall
// for a template.
#pragma once

#include "core/GoodsTypes.h"
#include "features/shop/screens/UIPopupShopTicketItem.h"
#include "ui/shared/RowList.h"

namespace lantern {

class ShopShelf : public View
{
public:
    void Reset(ShopType shelf, ListScroll scroll);

    void OnCreate() override;

private:
    RowList<UIPopupShopTicketItem> m_products;
};

} // namespace lantern
