/*
 * Shows one shop category in a product grid, which is added on first use.
 */
#include "features/dungeons/screens/DungeonShopPage.h"

#include "features/shop/screens/ProductGrid.h"

namespace lantern {

void DungeonShopPage::Reset(ListScroll scroll)
{
    GetObject().GetOrAddComponent<ProductGrid>().Reset(m_eCategory, scroll);
}

} // namespace lantern
