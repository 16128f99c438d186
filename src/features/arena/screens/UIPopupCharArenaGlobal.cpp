/*
 * Lets the player edit a set of teams, one tab for each. Reset picks the set and hands it to the
 * TeamPage, which does the editing and remembers whether something changed; this popup keeps the
 * dots on the tabs up to date and saves on closing. The popup for swapping rounds calls back into
 * SwapTeams.
 */
#include "features/arena/screens/UIPopupCharArenaGlobal.h"

#include "core/constants/Party.h"
#include "core/TextId.h"
#include "features/arena/screens/TeamPage.h"
#include "features/arena/screens/UIPopupCharArenaGlobalDeckChange.h"
#include "player/CharDeck.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

#include <fmt/format.h>

namespace lantern {

LANTERN_SCREEN(UIPopupCharArenaGlobal);

std::string UIPopupCharArenaGlobal::GetTeamName(int team)
{
    return fmt::format("{}{}", GetText(TextId::TeamPrefix), team + 1);
}

void UIPopupCharArenaGlobal::OnCreate()
{
    m_page = &Find("MainTab1").AddComponent<TeamPage>();
    m_tabs.Create(*this, GameConstants::ArenaDeckCount, {.button = "TabMain/Tab{}"}, [this](int team) {
        m_page->ShowTeam(team);
        ShowFrame();
    });
    Bind("MainTab1/Equip/btnChange", &UIPopupCharArenaGlobal::OnClickChange);
}

void UIPopupCharArenaGlobal::Reset(DeckKind kind)
{
    m_eKind = kind;
    // Comes before a tab is selected, because the tabs' handler draws from the teams stored here.
    m_page->SetTeams(kind == DeckKind::BOSS_RAID ? Player().BossRaidDeck() : Player().ArenaGlobalDeck());
    for (int team = 0; team < m_tabs.GetCount(); ++team)
        m_tabs.SetLabel(team, GetTeamName(team));
    m_tabs.Select(0);
}

void UIPopupCharArenaGlobal::Refresh()
{
    m_page->Refresh(ListScroll::Keep);
    ShowFrame();
}

void UIPopupCharArenaGlobal::ShowFrame()
{
    const CharDeck& teams = m_page->GetTeams();
    // A tab has a dot while its team isn't full.
    for (int team = 0; team < m_tabs.GetCount(); ++team)
        m_tabs.SetNoti(team, !teams.IsFull(team));
    Player().Host().RefreshDots();
}

void UIPopupCharArenaGlobal::OnClickChange()
{
    Open<UIPopupCharArenaGlobalDeckChange>(m_tabs.GetSelected());
}

void UIPopupCharArenaGlobal::SwapTeams(int one, int other)
{
    m_page->SwapTeams(one, other);
}

void UIPopupCharArenaGlobal::OnClickEsc()
{
    UIPopupBase::OnClickEsc();
    // Saves only after a change and doesn't wait for the result. The flag stays set until the next
    // Reset passes teams in.
    if (m_page->IsDirty())
        Player().Host().SaveAsync().Forget();
}

} // namespace lantern
