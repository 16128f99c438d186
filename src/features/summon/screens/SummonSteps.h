// The way of a featured banner on the summon screen: its steps in a row that one can drag, and how far one has come.
#pragma once

#include "features/summon/screens/UIPopupSummonPickUpItem.h"
#include "ui/shared/RowList.h"

namespace lantern {

class SummonSteps : public View
{
public:
    void OnCreate() override;
    void Reset(const SummonPickUpRow& banner, const SummonCounter& counter, ListScroll scroll);

private:
    RowList<UIPopupSummonPickUpItem> m_steps;
};

} // namespace lantern
