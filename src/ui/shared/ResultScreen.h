// Base of the screens that show a battle's result. BattleTypeInfo names the one of each battle type; sweeps use the
// same. After 3 s it closes: the party returns to the road, and the dungeon screen reopens unless others are open. It
// covers open screens, but stays behind them when the next match starts automatically.
//
//     void UIPopupTowerResult::Show(const BattleResult& result)
//     {
//         ShowVictory(result.outcome.bWin);
//         ...
//     }
//     void UIPopupTowerResult::ReturnToDungeon(BattleType) { Open<UIPopupTowerView>(); }
#pragma once

#include "battle/BattleHost.h"
#include "core/ScreenTypes.h"
#include "core/TextId.h"
#include "ui/shared/TimedScreen.h"

namespace lantern {

// Opens the screen of this kind of battle. One that has none leads straight back.
void ShowResult(const BattleResult& result, bool bSweep = false);
TextId GetDefeatText(); // for the battle that has just been lost: was its time up?

class ResultScreen : public TimedScreen
{
public:
    void Reset(const BattleResult& result, bool bSweep);
    void OnClickEsc() override;
    void OnUpdate() override;
    void OnHide() override;

protected:
    virtual void Show(const BattleResult& result) = 0;
    // Ribbon, light and sound of a victory or a defeat.
    void ShowVictory(bool bWin) const;
    void PlayWinAnimation() const;       // the party is glad
    void PlaySound(SoundId sound) const; // not after a sweep

    virtual PopupId GetOrigin() const { return PopupId::UIPopupDungeon; } // where the match was chosen
    virtual void ReturnToDungeon(BattleType /*type*/) {}                  // opens what belongs over that
    virtual bool IsAuto() const { return false; } // the next match begins by itself, whatever else is open
    virtual bool IsOver() const { return false; } // there is nothing left to go back to

private:
    bool StartsNextMatch() const; // with the next match

    BattleType m_eType = BattleType::NONE;
    bool m_bSweep = false;
};

} // namespace lantern
