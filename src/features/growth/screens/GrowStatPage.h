// A page of tracks that are all paid with the same goods: gold, the points of the player's own levels, stones ...
#pragma once

#include "features/growth/screens/UIPopupGrowStatItem.h"
#include "player/shared/GrowStatTable.h"
#include "ui/shared/TabbedScreen.h"

namespace lantern {

class GrowStatPage : public ScreenPage
{
public:
    explicit GrowStatPage(GrowTabType tab) : m_eTab(tab), m_eGoods(GetGrowTabRow(tab).goods) {}

    void Refresh(ListScroll scroll) override;

    void OnCreate() override;
    void OnUpdate() override;

private:
    void RefreshRows();
    void LevelUp(UIPopupGrowStatItem& row);
    void ShowTip(bool bShown) { SetShown("Stat/BtnDescTooltip", bShown); }
    void ShowTier() const;

    const GrowTabType m_eTab;
    const GoodsType m_eGoods; // that pay for its levels
    RowList<UIPopupGrowStatItem> m_rows;
    TabBar m_steps;    // 1, 10 or 100 levels at once
    double m_held = 0; // when the rows were drawn
};

} // namespace lantern
