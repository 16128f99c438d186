/*
 * Edits the teams of a CharDeck through a pointer that it doesn't own, so SetTeams has to come
 * first and the CharDeck has to outlive its use here. ShowTeam picks the team that GetDeck,
 * sorting and filling work on.
 */
#include "features/arena/screens/TeamPage.h"

#include "core/constants/Party.h"
#include "core/TextId.h"
#include "features/characters/CharacterCollection.h"
#include "player/CharDeck.h"
#include "player/PlayerData.h"
#include "ui/UIManager.h"

namespace lantern {

void TeamPage::SetTeams(CharDeck& teams)
{
    m_teams = &teams;
    m_bDirty = false;
}

void TeamPage::ShowTeam(int team)
{
    m_team = team;
    Refresh(ListScroll::ToStart);
}

void TeamPage::SwapTeams(int one, int other)
{
    // The contents trade places while m_team stays, so the shown team may now have other heroes.
    std::swap(m_teams->GetDeck(one), m_teams->GetDeck(other));
    OnChanged();
    Sort();
}

Deck& TeamPage::GetDeck()
{
    return m_teams->GetDeck(m_team);
}

bool TeamPage::CanTake(const OwnedCharacter& hero) const
{
    const int team = m_teams->FindDeckOf(hero.GetId());
    // Joining takes the hero out of its old team, so the last hero of another team is refused:
    // that team would be left empty.
    if (team < 0 || team == m_team || m_teams->CountFilledSlots(team) > 1)
        return true;
    ShowMessage(TextId::PartyNeedsHero);
    return false;
}

void TeamPage::OnJoined(const OwnedCharacter& hero)
{
    for (int team = 0; team < GameConstants::ArenaDeckCount; ++team)
        if (team != m_team)
            m_teams->GetDeck(team).Remove(hero.GetId(), Player().Characters());
}

void TeamPage::SortHeroes()
{
    m_teams->SortCharactersByPower(m_team);
}

void TeamPage::AutoFill()
{
    m_teams->AutoFill(m_team);
}

void TeamPage::ShowHero(UIPopupCharItem& card, const OwnedCharacter& hero)
{
    card.Reset(hero);
    card.ResetArenaGlobal(*m_teams);
}

} // namespace lantern
