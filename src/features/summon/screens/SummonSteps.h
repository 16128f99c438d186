// Milestone rewards of a featured banner on the summon screen, in a scrolling row with a progress bar.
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
