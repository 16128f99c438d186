/*
 * Offers the two teams other than the given one. Reset works out the pair, Choose remembers the
 * picked button, and OnClickOk leaves the swap itself to UIPopupCharArenaGlobal.
 */
#include "features/arena/screens/UIPopupCharArenaGlobalDeckChange.h"

#include "features/arena/screens/UIPopupCharArenaGlobal.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

#include <fmt/format.h>

namespace lantern {

LANTERN_SCREEN(UIPopupCharArenaGlobalDeckChange);

void UIPopupCharArenaGlobalDeckChange::OnCreate()
{
    // The bound number is an index in m_others, not a team.
    Bind("BtnTeam1", &UIPopupCharArenaGlobalDeckChange::Choose, 0);
    Bind("BtnTeam2", &UIPopupCharArenaGlobalDeckChange::Choose, 1);
    Bind("BtnOK", &UIPopupCharArenaGlobalDeckChange::OnClickOk);
}

void UIPopupCharArenaGlobalDeckChange::Reset(int team)
{
    m_team = team;
    // Team 0 gives {1, 2}, team 1 gives {0, 2} and team 2 gives {0, 1}.
    m_others = {team == 0 ? 1 : 0, team == 2 ? 1 : 2};
    SetText("BtnTeam/Text", UIPopupCharArenaGlobal::GetTeamName(team));
    SetText("BtnTeam1/Text", UIPopupCharArenaGlobal::GetTeamName(m_others[0]));
    SetText("BtnTeam2/Text", UIPopupCharArenaGlobal::GetTeamName(m_others[1]));
    Choose(0);
}

void UIPopupCharArenaGlobalDeckChange::Choose(int other)
{
    m_chosen = other;
    SetShown("BtnTeam1/Select", other == 0);
    SetShown("BtnTeam2/Select", other == 1);
}

void UIPopupCharArenaGlobalDeckChange::OnClickOk()
{
    OnClickEsc();
    // If the team popup is no longer open, the choice is dropped.
    if (auto* teams = Opened<UIPopupCharArenaGlobal>())
        teams->SwapTeams(m_team, m_others.at(static_cast<size_t>(m_chosen)));
}

} // namespace lantern
