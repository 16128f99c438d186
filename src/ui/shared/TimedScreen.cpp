/*
 * Counts down by the clock's delta and closes the popup once the remainder falls below zero.
 * BeginCountdown has to find the text before OnUpdate writes to it; a negative m_seconds means
 * that no countdown runs.
 */
#include "ui/shared/TimedScreen.h"

#include "engine/device/Clock.h"

#include <cmath>
#include <fmt/format.h>

namespace lantern {

void TimedScreen::BeginCountdown(double seconds, std::string_view text)
{
    m_text = &Find<Text>(text);
    m_seconds = seconds;
    m_shownSeconds = 0;
    OnUpdate();
}

void TimedScreen::OnUpdate()
{
    if (m_seconds < 0)
        return;
    // Rounds up, so 2.3 seconds left reads "3s...", and the text is rebuilt only when the whole
    // number changes.
    if (const int left = static_cast<int>(std::ceil(m_seconds)); left != m_shownSeconds) {
        m_shownSeconds = left;
        m_text->SetText(fmt::format("{}s...", left));
    }
    m_seconds -= Clock::Get().GetDelta();
    if (m_seconds < 0)
        OnClickEsc();
}

void TimedScreen::OnClickEsc()
{
    m_seconds = -1;
    UIPopupBase::OnClickEsc();
}

} // namespace lantern
