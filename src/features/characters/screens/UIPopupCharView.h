// One hero: looks, stats, and all that makes it stronger. Also those that the player has not found yet.
#pragma once

#include "core/ScreenTypes.h"
#include "core/StatTypes.h"
#include "ui/pieces/CardUpgrades.h"
#include "ui/pieces/LevelUpFlash.h"
#include "ui/pieces/RowList.h"
#include "ui/pieces/StarRow.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class Deck;
class OwnedCharacter;

// A stat with its value.
class UIPopupCharViewItem : public View
{
public:
    void Reset(const OwnedCharacter& hero, StatType stat) const;
};

class UIPopupCharView : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(OwnedCharacter& hero);
    void Reset(); // the first hero of all players, of whom the guide speaks
    void Refresh() override;
    void OnClickEsc() override;

    OwnedCharacter& GetHero() const { return *m_hero; }

    // Of whom the screens speak that open from here: the hero that is shown, else who leads the party.
    static OwnedCharacter& FindHero();

private:
    void ShowName() const;
    void ShowStats(ListScroll scroll);
    void ShowButtons() const;

    void MoveChar(int direction);
    void OpenOther(PopupId screen);
    void OnClickFeature(int feature);
    void OnClickResetLevel();
    const Deck& GetParty() const;
    void OnClickEquip();
    void OnClickUnEquip();

    OwnedCharacter* m_hero = nullptr;
    StarRow m_stars;
    RowList<UIPopupCharViewItem> m_stats;
    CardUpgrades* m_upgrades = nullptr;
    LevelUpFlash* m_flash = nullptr;
};

} // namespace lantern
