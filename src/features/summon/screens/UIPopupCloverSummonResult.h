// Result screen of a clover draw, with buttons to draw again, once or automatically.
#pragma once

#include "core/Reward.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class CloverButtons;

class UIPopupCloverSummonResult : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(const RewardList& rewards);
    void Refresh() override; // the clovers and the buttons
    void OnClickEsc() override;
    void OnUpdate() override;
    void SetAuto(bool bAuto);

private:
    CloverButtons* m_buttons = nullptr;
    bool m_bAuto = false;
    bool m_bWaiting = false; // for the result of the next draw
    double m_autoTime = 0;   // seconds until the next automatic draw
};

} // namespace lantern
