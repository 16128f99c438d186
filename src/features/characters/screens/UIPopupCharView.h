// One hero: looks, stats, and all that makes it stronger.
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
    // Opened by the guide: shows the leader of the party, but for a level reset the hero that every player starts with,
    // whose reset is free.
    void Reset();
    void Refresh() override;
    void OnClickEsc() override;

    OwnedCharacter& GetHero() const { return *m_hero; }

    // The hero for the screens that open from here: the one that is shown, else the leader of the party.
    static OwnedCharacter& FindHero();

protected:
    void ShowNeighbour(int offset) override;
    void ShowAscension(int id) override;
    void OnClickResetLevel() override;

private:
    void ShowStats(ListScroll scroll);
    void OpenOther(PopupId screen);
    const Deck& GetParty() const;
    void OnClickEquip();
    void OnClickUnEquip();

    OwnedCharacter* m_hero = nullptr;
    RowList<UIPopupCharViewItem> m_stats;
};

} // namespace lantern
