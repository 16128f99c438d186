// The page on which a party is put together: its formation above, all heroes below. The hero screen edits the lobby's
// party with it; the arenas' teams are edited in the same way.
//
// A hero's own screen starts adding it, by asking for a place (UIPopupCharEquipProcess). The leader, whom the camera
// follows, is chosen among the members (UIPopupCharCameraProcess).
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
    static DeckPage* GetOpen(); // the one on top; none when no party is being edited

    void Refresh(ListScroll scroll) override;
    void Refresh() const { RefreshScreen(); }
    void Sort(); // heroes may have changed, and with them their order

    virtual Deck& GetDeck() = 0;
    // Why the hero can't be taken into this party, in a message; nothing is changed yet.
    virtual bool CanTake(const OwnedCharacter& /*hero*/) const { return true; }
    void RemoveFromDeck(const OwnedCharacter& hero);

    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

protected:
    virtual int GetMemberLimit() const = 0;
    virtual void SortHeroes() = 0; // into the order of the list
    virtual void AutoFill() = 0;
    virtual void OnJoined(const OwnedCharacter& /*hero*/) {} // new in the party
    virtual void OnChanged() = 0;                            // after every change of the party
    virtual void ShowHero(UIPopupCharItem& card, const OwnedCharacter& hero) { card.Reset(hero); }

private:
    void OnClickPoint(int slot);
    void OnClickCamera();
    void OnClickAutoEquip();
    void OnClickUnEquipAll();
    void Place(const OwnedCharacter& hero, int slot);
    void ShowFormation();

    struct Point
    {
        SceneObject* place;
        SceneObject* on; // lit: can be tapped now
        SceneObject* off;
    };
    std::array<Point, GameConstants::DeckSlotCount> m_points{};
    PartyModels m_models;
    SceneObject* m_crown = nullptr;
    RowList<UIPopupCharItem> m_cards;
};

} // namespace lantern
