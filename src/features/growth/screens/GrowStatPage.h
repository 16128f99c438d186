// Growth page for stats that all cost the same currency: gold, level points, stones ...
#pragma once

#include "features/growth/screens/UIPopupGrowStatItem.h"
#include "player/shared/GrowStatTable.h"
#include "ui/shared/TabbedScreen.h"

namespace lantern {

class GrowStatPage : public ScreenPage
{
public:
    explicit GrowStatPage(GrowTabType tab) : m_eTab(tab) {}

    void Refresh(ListScroll scroll) override;

    void OnCreate() override;

private:
    void RefreshRows();
    void LevelUp(UIPopupGrowStatItem& row);
    void ShowTooltip(bool bShown) { SetShown("Stat/BtnDescTooltip", bShown); }
    void ShowTier() const; // of the level stats: the next one opens when all are full

    const GrowTabType m_eTab;
    std::vector<GrowStatType> m_stats;
    RowList<UIPopupGrowStatItem> m_rows;
    TabBar m_steps; // 1, 10 or 100 levels per upgrade
};

} // namespace lantern
