// Base class for the pages that edit a deck: its formation above, all heroes below. Used for the party and for
// the teams of the global arena and the boss raid.
//
// To add a hero, the player taps "equip" on its screen, and then a slot (UIPopupCharEquipProcess). To change the
// leader, whom the camera follows, the player taps a member (UIPopupCharCameraProcess).
#pragma once

#include "core/constants/Party.h"
#include "features/characters/screens/PartyModels.h"
#include "features/characters/screens/UIPopupCharItem.h"
#include "player/shared/Deck.h"
#include "ui/shared/TabbedScreen.h"

namespace lantern {

class DeckPage : public ScreenPage
{
public:
    static DeckPage* GetOpen(); // the topmost one; null when no deck is being edited

    void Refresh(ListScroll scroll) override;
    void Refresh() const { RefreshScreen(); }
    void Sort(); // sorts and refreshes, after heroes have changed

    virtual Deck& GetDeck() = 0;
    // Returns false, after a message, if the hero can't join this deck.
    virtual bool CanTake(const OwnedCharacter& /*hero*/) const { return true; }
    void RemoveFromDeck(const OwnedCharacter& hero);

    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

protected:
    virtual int GetMemberLimit() const = 0;
    virtual void SortHeroes() = 0; // display order
    virtual void AutoFill() = 0;
    virtual void OnJoined(const OwnedCharacter& /*hero*/) {} // a new member
    virtual void OnChanged() = 0;                            // after every change of the deck
    virtual void ShowHero(UIPopupCharItem& card, const OwnedCharacter& hero) { card.Reset(hero); }

private:
    void OnClickPoint(int slot);
    void OnClickCamera();
    void OnClickAutoEquip();
    void OnClickUnEquipAll();
    void PlaceHero(const OwnedCharacter& hero, int slot);
    void ShowFormation();

    struct SlotMarker
    {
        SceneObject* object;
        SceneObject* on; // lit: can be tapped now
        SceneObject* off;
    };
    std::array<SlotMarker, GameConstants::DeckSlotCount> m_markers{};
    PartyModels m_models;
    SceneObject* m_crown = nullptr;
    RowList<UIPopupCharItem> m_cards;
};

} // namespace lantern
