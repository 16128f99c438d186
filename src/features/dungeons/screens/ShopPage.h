// Stalls on a page of the dungeons' screen: for golden keys, or for the coins of the daily dungeon.
#pragma once

#include "core/GoodsTypes.h"
#include "features/dungeons/screens/DungeonPage.h"
#include "features/shop/screens/UIPopupShopTicketItem.h"

namespace lantern {

class ShopPage : public DungeonPage
{
public:
    explicit ShopPage(ShopType shelf) : m_shelf(shelf) {}

    void OnCreate() override;
    void Reset(ListScroll scroll) override;

private:
    const ShopType m_shelf;
    RowList<UIPopupShopTicketItem> m_products;
};

} // namespace lantern
