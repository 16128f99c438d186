#include "features/shop/screens/ShopShelf.h"

#include "tables/TableManager.h"

namespace lantern {

void ShopShelf::OnCreate()
{
    m_products.Create(*this, "Scroll View/Viewport/Content/UIPopupShopTicketItem",
                      {.columns = 3, .pitch = 480, .margin = 70, .scrollTime = 0});
}

void ShopShelf::Reset(ShopType shelf, ListScroll scroll)
{
    m_products.Fill(
        Tables().GetShopProducts(shelf),
        [](UIPopupShopTicketItem& item, const ShopProductRow& product) { item.Reset(product); }, scroll);
}

} // namespace lantern
