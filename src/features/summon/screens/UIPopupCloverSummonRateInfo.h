// Drop rates of the clover draws.
#pragma once

#include "ui/shared/RowList.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupCloverSummonRateInfo : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset();

private:
    RowList<View> m_rows;
};

} // namespace lantern
