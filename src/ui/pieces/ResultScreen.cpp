#include "ui/pieces/ResultScreen.h"

#include "battle/BattleModeManager.h"
#include "engine/device/Clock.h"
#include "ui/UIManager.h"

#include <cmath>

namespace lantern {

void ResultScreen::BeginCountdown(bool bSweep, double seconds)
{
    m_bSweep = bSweep;
    m_seconds = seconds;
    m_shownSeconds = 0;
    SetShown("TextOutTime", true);
    OnUpdate();
}

void ResultScreen::OnUpdate()
{
    if (m_seconds < 0)
        return;
    if (const int left = static_cast<int>(std::ceil(m_seconds)); left != m_shownSeconds) {
        m_shownSeconds = left;
        SetText("TextOutTime", fmt::format("{}s...", left));
    }
    m_seconds -= Clock::Get().GetDelta();
    if (m_seconds < 0)
        OnClickEsc();
}

void ResultScreen::OnClickEsc()
{
    m_seconds = -1;
    UIPopupBase::OnClickEsc();
    if (m_bSweep)
        return;
    BattleModeManager::Get().LeaveBattle();
    UIManager& ui = UIManager::Instance();
    if (!IsAuto() && ui.GetPopupCount() > 0)
        return;
    ui.OpenScreen(PopupId::UIPopupDungeon);
    ReturnToDungeon();
    ui.ShowScreenFadeDark(1);
}

} // namespace lantern
