// The shop, with a tab for each of its six categories.
#pragma once

#include "features/shop/screens/UIPopupShopGoodsItem.h"
#include "features/shop/screens/UIPopupShopMonthItem.h"
#include "features/shop/screens/UIPopupShopTicketItem.h"
#include "ui/shared/RowList.h"
#include "ui/shared/TabBar.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupShop : public UIPopupBase
{
public:
    // Goes back to the first tab and scrolls the tab strip to its start.
    void Reset();
    // Keeps the selected tab and the scroll position, so a purchase doesn't move the list under
    // the player.
    void Refresh() override { ShowCategory(ListScroll::Keep); }

    void OnCreate() override;

private:
    void ShowCategory(ListScroll scroll);
    void OnClickRestore();

    TabBar m_tabs;
    RowList<UIPopupShopGoodsItem> m_goods;
    RowList<UIPopupShopMonthItem> m_months;
    RowList<UIPopupShopTicketItem> m_tickets;
    // Same card as m_tickets, but a separate list because it lives under its own root.
    RowList<UIPopupShopTicketItem> m_mileage;
};

} // namespace lantern
