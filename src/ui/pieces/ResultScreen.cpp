#include "ui/pieces/ResultScreen.h"

#include "battle/BattleModeManager.h"
#include "ui/UIManager.h"

namespace lantern {

void ResultScreen::BeginResult(bool bSweep)
{
    constexpr double Seconds = 3;
    m_bSweep = bSweep;
    BeginCountdown(Seconds);
}

void ResultScreen::OnClickEsc()
{
    TimedScreen::OnClickEsc();
    if (m_bSweep)
        return;
    BattleModeManager::Get().LeaveBattle();
    UIManager& ui = UIManager::Instance();
    if (!IsAuto() && ui.GetPopupCount() > 0)
        return;
    ui.ReopenScreen(PopupId::UIPopupDungeon);
    ReturnToDungeon();
    ui.ShowScreenFadeDark(1);
}

} // namespace lantern
