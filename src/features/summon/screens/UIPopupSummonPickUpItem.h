// Milestone of a featured banner: the reward for a number of summons on it. A tap claims it, or else opens the screen
// of its hero or pet.
#pragma once

#include "engine/async/Task.h"
#include "ui/View.h"

namespace lantern {

class SummonCounter;
class SummonPickUpRow;

class UIPopupSummonPickUpItem : public View
{
public:
    void OnCreate() override;
    void Reset(const SummonPickUpRow& banner, int index);

private:
    Task<> OnClickItem();

    const SummonPickUpRow* m_banner = nullptr;
    int m_nIndex = 0;
};

} // namespace lantern
