// Page of a tabbed screen that sells the products of one category.
#pragma once

#include "features/shop/screens/ProductGrid.h"
#include "ui/shared/TabbedScreen.h"

namespace lantern {

class ShopPage : public ScreenPage
{
public:
    explicit ShopPage(ShopType category) : m_eCategory(category) {}

    void Refresh(ListScroll scroll) override
    {
        GetObject().GetOrAddComponent<ProductGrid>().Reset(m_eCategory, scroll);
    }

private:
    const ShopType m_eCategory;
};

} // namespace lantern
