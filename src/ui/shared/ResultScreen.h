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

// Opens the result screen of this battle type. If it has none, the party returns to the road at once.
void ShowResult(const BattleResult& result, bool bSweep = false);
TextId GetDefeatText(); // for the battle that has just been lost: defeat, or time up

class ResultScreen : public TimedScreen
{
public:
    void Reset(const BattleResult& result, bool bSweep);
    void OnClickEsc() override;
    void OnUpdate() override;
    void OnHide() override;

protected:
    virtual void Show(const BattleResult& result) = 0;
    // Title, light, sound and the party's animation for a victory or a defeat.
    void ShowVictory(bool bWin) const;
    void PlayWinAnimation() const;
    void PlaySound(SoundId sound) const; // not after a sweep

    virtual PopupId GetDungeonScreen() const { return PopupId::UIPopupDungeon; } // reopens afterwards
    virtual void ReturnToDungeon(BattleType /*type*/) {}                         // opens further screens above it
    virtual bool IsAuto() const { return false; }                                // the next match starts automatically
    virtual bool IsDungeonComplete() const { return false; } // has no further stage: its screen stays closed

private:
    bool StartsNextMatch() const;

    BattleType m_eType = BattleType::NONE;
    bool m_bSweep = false;
};

} // namespace lantern
