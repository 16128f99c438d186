// Lists of the guild war: the guild's attacks today, and the bonus rating that it earned on each day of this week.
#pragma once

#include "ui/shared/ListScreen.h"

namespace lantern {

class UIPopupGuildDungeonWarBattleLog : public ListScreen
{
public:
    void OnCreate() override;

private:
    void Show(ListScroll scroll) override;

    RowList<View> m_rows;
};

class UIPopupGuildDungeonWarBonus : public ListScreen
{
public:
    void OnCreate() override;

private:
    void Show(ListScroll scroll) override;

    RowList<View> m_rows;
};

} // namespace lantern
