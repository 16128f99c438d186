#include "features/shop/screens/ProductGrid.h"

#include "tables/TableManager.h"

namespace lantern {

void ProductGrid::OnCreate()
{
    m_products.Create(*this, "Scroll View/Viewport/Content/UIPopupShopTicketItem",
                      {.columns = 3, .pitch = 480, .margin = 70, .scrollTime = 0});
}

void ProductGrid::Reset(ShopType category, ListScroll scroll)
{
    m_products.Fill(
        Tables().GetShopProducts(category),
        [](UIPopupShopTicketItem& item, const ShopProductRow& product) { item.Reset(product); }, scroll);
}

} // namespace lantern
