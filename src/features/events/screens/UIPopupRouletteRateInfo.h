// Rewards on the wheel, with their chances.
#pragma once

#include "ui/shared/RowList.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupRouletteRateInfo : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset();

private:
    RowList<View> m_rows;
};

} // namespace lantern
