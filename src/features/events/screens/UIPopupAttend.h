// Login rewards: the daily ones, and those of the first week.
#pragma once

#include "features/shop/screens/PassStepList.h"
#include "ui/shared/ListScreen.h"

namespace lantern {

class DailyRewardScreen : public ListScreen
{
public:
    explicit DailyRewardScreen(PassType pass) : m_ePassType(pass) {}

private:
    void Show(ListScroll scroll) override;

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
