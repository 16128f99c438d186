// Lists of the guild war: today's attacks, and the bonus of each weekday.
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
