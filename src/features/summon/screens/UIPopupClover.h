// Clover screen: draws, paid with the clovers that monsters drop, and a shop that takes clover tickets.
#pragma once

#include "features/shop/screens/UIPopupShopTicketItem.h"
#include "ui/shared/RowList.h"
#include "ui/shared/TabBar.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class CloverButtons;

class UIPopupClover : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset() { m_tabs.Select(0); }
    void Refresh() override { ShowPage(ListScroll::Keep); }

private:
    void ShowPage(ListScroll scroll);

    TabBar m_tabs;
    CloverButtons* m_buttons = nullptr;
    RowList<UIPopupShopTicketItem> m_products;
};

} // namespace lantern
