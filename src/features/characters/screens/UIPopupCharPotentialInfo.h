// Chances and bonuses of the grades of potential.
#pragma once

#include "ui/shared/RowList.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class PotentialRow;

class UIPopupCharPotentialInfoItem : public View
{
public:
    void Reset(const PotentialRow& row) const;
};

class UIPopupCharPotentialInfo : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset();

private:
    RowList<UIPopupCharPotentialInfoItem> m_rows;
};

} // namespace lantern
