// Limited-time offers.
#pragma once

#include "features/shop/screens/UIPopupShopGoodsItem.h"
#include "ui/shared/ListScreen.h"

namespace lantern {

// Holds just the list and its filling; the scroll argument says whether to keep the position.
class UIPopupShopSpecial : public ListScreen
{
public:
    void OnCreate() override;

private:
    void Show(ListScroll scroll) override;

    RowList<UIPopupShopGoodsItem> m_offers;
};

} // namespace lantern
