// Limited-time offers.
#pragma once

#include "features/shop/screens/UIPopupShopGoodsItem.h"
#include "ui/shared/RowList.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupShopSpecial : public UIPopupBase
{
public:
    void Reset() { ShowOffers(ListScroll::ToStart); }
    void Refresh() override { ShowOffers(ListScroll::Keep); }

    void OnCreate() override;

private:
    void ShowOffers(ListScroll scroll);

    RowList<UIPopupShopGoodsItem> m_offers;
};

} // namespace lantern
