// Party page of the hero screen. Edits the selected one of ten decks, which fights all battles but those of the global
// arena and the boss raid.
#pragma once

#include "engine/async/Task.h"
#include "features/characters/screens/DeckPage.h"

namespace lantern {

class CharPartyPage : public DeckPage
{
public:
    using DeckPage::Refresh;
    void Refresh(ListScroll scroll) override;
    void SaveChanges(); // if there are any
    Deck& GetDeck() override;

    void OnCreate() override;

protected:
    int GetMemberLimit() const override;
    void SortHeroes() override;
    void AutoFill() override;
    void OnJoined(const OwnedCharacter& hero) override;
    void OnChanged() override;

private:
    void ShowDeckList(bool bShown) { SetShown("Equip/Deck/DeckOn", bShown); }
    void OnClickDeckSlot(int deck);
    Task<> OnClickAscendAll();

    bool m_bChanged = false;
};

} // namespace lantern
