// Damage meter: total damage or DPS of each hero. It measures while it is open, and the battle goes on above it.
#pragma once

#include "ui/shared/RowList.h"
#include "ui/shared/UIPopupProfileItem.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class BattleUnit;

class UIPopupDPSItem : public View
{
public:
    // `share`: of the best hero's damage.
    void Reset(const BattleUnit& unit, int rank, const std::string& damage, double share);
    void OnCreate() override;

private:
    UIPopupProfileItem* m_picture = nullptr;
};

class UIPopupDPS : public UIPopupBase
{
public:
    void Reset();
    void Refresh() override { Show(ListScroll::Keep); }

    void OnCreate() override;
    void OnUpdate() override;
    void OnHide() override;

private:
    void SetPlay(bool bPlay);
    void OnClickChange();
    void Show(ListScroll scroll);
    std::string FormatDamage(double damage) const;

    RowList<UIPopupDPSItem> m_rows;
    bool m_bPlay = true;
    bool m_bTotal = false; // total damage, or DPS
    double m_elapsed = 0;
    double m_secondsToRefresh = 0;
};

} // namespace lantern
