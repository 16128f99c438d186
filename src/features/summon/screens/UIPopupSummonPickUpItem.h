// A step on the way of a featured banner: what it gives after so many summons. Before and after that, a tap shows who
// it is.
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
