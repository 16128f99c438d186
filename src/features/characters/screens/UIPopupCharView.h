// One hero: model, stats and skill, and buttons for upgrades and for joining the party.
#pragma once

#include "core/StatTypes.h"
#include "ui/shared/CardScreen.h"
#include "ui/shared/RowList.h"

namespace lantern {

class Deck;
class OwnedCharacter;

// A stat with its value.
class UIPopupCharViewItem : public View
{
public:
    void Reset(const OwnedCharacter& hero, StatType stat) const;
};

class UIPopupCharView : public CardScreen
{
public:
    UIPopupCharView();

    void OnCreate() override;
    void Reset(OwnedCharacter& hero);
    // Opened by the guide: shows the party's leader. For a level reset: the hero that every player starts with, whose
    // reset is free.
    void Reset();
    void Refresh() override;
    void OnClickEsc() override;

    // The hero for screens that are opened from this one: the shown hero, else the party's leader.
    static OwnedCharacter& FindHero();

protected:
    void ShowNeighbour(int offset) override;
    void ShowAscension(int id) override;
    void OnClickResetLevel() override;

private:
    void ShowStats(ListScroll scroll);
    void OpenScreen(PopupId screen);
    const Deck& GetParty() const;
    void OnClickEquip();
    void OnClickUnEquip();

    OwnedCharacter* m_hero = nullptr;
    RowList<UIPopupCharViewItem> m_stats;
};

} // namespace lantern
