#include "features/dungeons/screens/ShopPage.h"

#include "tables/TableManager.h"

namespace lantern {

void ShopPage::OnCreate()
{
    m_products.Create(*this, "Scroll View/Viewport/Content/UIPopupShopTicketItem",
                      {.columns = 3, .pitch = 480, .margin = 70, .scrollTime = 0});
}

void ShopPage::Reset(ListScroll scroll)
{
    m_products.Fill(
        Tables().GetShopProducts(m_shelf),
        [](UIPopupShopTicketItem& item, const ShopProductRow& product) { item.Reset(product); }, scroll);
}

} // namespace lantern
