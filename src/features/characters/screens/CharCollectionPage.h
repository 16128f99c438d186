// Collection page: crystals for every ten levels and each ascension of a hero. Shows the rewards of the selected hero
// above a list of all heroes.
#pragma once

#include "core/FeatureTypes.h"
#include "engine/async/Task.h"
#include "features/characters/screens/UIPopupCharItem.h"
#include "ui/shared/TabbedScreen.h"

namespace lantern {

class OwnedCharacter;

// One reward of the selected hero.
class UIPopupCollectionItem : public View
{
public:
    void Reset(const OwnedCharacter& hero, CollectionKind kind, int step) const;
};

class CharCollectionPage : public ScreenPage
{
public:
    void Refresh(ListScroll scroll) override;

    void OnCreate() override;

private:
    void Select(OwnedCharacter& hero);
    void ShowHero(ListScroll scroll);
    Task<> OnClickReceive(int step);
    Task<> OnClickReceiveAll();

    OwnedCharacter* m_hero = nullptr;
    int m_shownReceived = 0; // steps of this hero, when the list was last scrolled to the next one
    TabBar m_kinds;
    RowList<UIPopupCollectionItem> m_steps;
    RowList<UIPopupCharItem> m_cards;
};

} // namespace lantern
