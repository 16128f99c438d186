// Gifts for coming back: one for every day, and those of the first week.
#pragma once

#include "features/shop/screens/PassLadder.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class DayGifts : public UIPopupBase
{
public:
    explicit DayGifts(PassType pass) : m_ePassType(pass) {}

    void Reset() { Show(ListScroll::ToStart); }
    void Refresh() override { Show(ListScroll::Keep); }

private:
    void Show(ListScroll scroll);

    const PassType m_ePassType;
};

class UIPopupAttend : public DayGifts
{
public:
    UIPopupAttend() : DayGifts(PassType::ATTEND) {}
};

class UIPopupSevenDay : public DayGifts
{
public:
    UIPopupSevenDay() : DayGifts(PassType::SEVENDAY) {}
};

} // namespace lantern
