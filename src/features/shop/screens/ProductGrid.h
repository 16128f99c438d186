// The products of one shop category as cards in three columns. Added to a screen or page, it fills the "Scroll View"
// there, whose template row is a UIPopupShopTicketItem.
#pragma once

#include "core/ShopTypes.h"
#include "features/shop/screens/UIPopupShopTicketItem.h"
#include "ui/shared/RowList.h"

namespace lantern {

class ProductGrid : public View
{
public:
    void Reset(ShopType category, ListScroll scroll);

    void OnCreate() override;

private:
    RowList<UIPopupShopTicketItem> m_products;
};

} // namespace lantern
