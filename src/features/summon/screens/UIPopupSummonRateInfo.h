// Summon rates of the rarities, for each summon level.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupSummonRateInfo : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(int level);

private:
    void StepLevel(int step);

    int m_level = 1;
};

} // namespace lantern
