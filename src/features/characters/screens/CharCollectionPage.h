// What the player gets for heroes that grow: crystals for every ten levels and for each ascension. One hero is looked
// at in detail; below stand all of them to choose from.
#pragma once

#include "core/FeatureTypes.h"
#include "engine/async/Task.h"
#include "features/characters/screens/UIPopupCharItem.h"
#include "ui/shared/TabbedScreen.h"

namespace lantern {

class OwnedCharacter;

// A step on the way of a hero, with its reward.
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
    void Choose(OwnedCharacter& hero);
    void ShowHero();
    Task<> OnClickReceive(int step);
    Task<> OnClickReceiveAll();

    OwnedCharacter* m_hero = nullptr;
    TabBar m_kinds;
    RowList<UIPopupCollectionItem> m_steps;
    RowList<UIPopupCharItem> m_cards;
};

} // namespace lantern
