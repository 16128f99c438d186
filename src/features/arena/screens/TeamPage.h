// One of several teams that fight one after the other. A hero fights in one of them only.
#pragma once

#include "core/constants/Party.h"
#include "features/characters/screens/DeckPage.h"

#include <utility>

namespace lantern {

class CharDeck;

class TeamPage : public DeckPage
{
public:
    void SetTeams(CharDeck& teams);
    void ShowTeam(int team);
    void SwapTeams(int one, int other);
    const CharDeck& GetTeams() const { return *m_teams; }
    bool TakeChanged() { return std::exchange(m_bChanged, false); } // since then, or since the last call

    Deck& GetDeck() override;
    bool CanTake(const OwnedCharacter& hero) const override;

protected:
    int GetMemberLimit() const override { return GameConstants::DeckMemberLimit; }
    void SortHeroes() override;
    void AutoFill() override;
    void OnJoined(const OwnedCharacter& hero) override;
    void OnChanged() override { m_bChanged = true; }
    void ShowHero(UIPopupCharItem& card, const OwnedCharacter& hero) override;

private:
    CharDeck* m_teams = nullptr;
    int m_team = 0;
    bool m_bChanged = false;
};

} // namespace lantern
