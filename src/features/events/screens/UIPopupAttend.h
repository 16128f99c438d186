// Login rewards: the daily ones, and those of the first week.
#pragma once

#include "features/shop/screens/PassStepList.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class DailyRewardScreen : public UIPopupBase
{
public:
    explicit DailyRewardScreen(PassType pass) : m_ePassType(pass) {}

    void Reset() { Show(ListScroll::ToStart); }
    void Refresh() override { Show(ListScroll::Keep); }

private:
    void Show(ListScroll scroll);

    const PassType m_ePassType;
};

class UIPopupAttend : public DailyRewardScreen
{
public:
    UIPopupAttend() : DailyRewardScreen(PassType::ATTEND) {}
};

class UIPopupSevenDay : public DailyRewardScreen
{
public:
    UIPopupSevenDay() : DailyRewardScreen(PassType::SEVENDAY) {}
};

} // namespace lantern
