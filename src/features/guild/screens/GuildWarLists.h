// Lists of the guild war: the guild's attacks today, and the bonus rating that it earned on each day of this week.
#pragma once

#include "ui/shared/RowList.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupGuildDungeonWarBattleLog : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset() { Show(ListScroll::ToStart); }
    void Refresh() override { Show(ListScroll::Keep); }

private:
    void Show(ListScroll scroll);

    RowList<View> m_rows;
};

class UIPopupGuildDungeonWarBonus : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset() { Show(ListScroll::ToStart); }
    void Refresh() override { Show(ListScroll::Keep); }

private:
    void Show(ListScroll scroll);

    RowList<View> m_rows;
};

} // namespace lantern
