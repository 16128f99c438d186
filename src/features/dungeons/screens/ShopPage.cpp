/*
 * Hands its shelf to a ShopShelf on the same object, adding one if absent.
 */
#include "features/dungeons/screens/ShopPage.h"

#include "features/shop/screens/ShopShelf.h"

namespace lantern {

void ShopPage::Reset(ListScroll scroll)
{
    GetObject().GetOrAddComponent<ShopShelf>().Reset(m_shelf, scroll);
}

} // namespace lantern
