// Edits one of several teams that fight one after the other. A hero can be in one of them only.
#pragma once

#include "core/constants/Party.h"
#include "features/characters/screens/DeckPage.h"

namespace lantern {

class CharDeck;

class TeamPage : public DeckPage
{
public:
    void SetTeams(CharDeck& teams);
    void ShowTeam(int team);
    void SwapTeams(int one, int other);
    const CharDeck& GetTeams() const { return *m_teams; }
    bool IsDirty() const { return m_bDirty; } // changed since SetTeams

    Deck& GetDeck() override;
    bool CanTake(const OwnedCharacter& hero) const override;

protected:
    int GetMemberLimit() const override { return GameConstants::DeckMemberLimit; }
    void SortHeroes() override;
    void AutoFill() override;
    void OnJoined(const OwnedCharacter& hero) override;
    void OnChanged() override { m_bDirty = true; }
    void ShowHero(UIPopupCharItem& card, const OwnedCharacter& hero) override;

private:
    CharDeck* m_teams = nullptr;
    int m_team = 0;
    bool m_bDirty = false;
};

} // namespace lantern
