// What the war's map leads to: who attacked whom today, and what each day of the week has brought.
#pragma once

#include "ui/shared/RowList.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupGuildDungeonWarBattleLog : public UIPopupBase
{
public:
    void OnCreate() override;
    void Refresh() override;

private:
    RowList<View> m_rows;
};

class UIPopupGuildDungeonWarBonus : public UIPopupBase
{
public:
    void OnCreate() override;
    void Refresh() override;

private:
    RowList<View> m_rows;
};

} // namespace lantern
