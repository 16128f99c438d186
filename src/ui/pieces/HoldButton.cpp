#include "ui/pieces/HoldButton.h"

#include "engine/device/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"

#include <utility>

namespace lantern {

void HoldButton::SetStep(Timing timing, std::function<void()> step, std::function<void()> released)
{
    m_timing = timing;
    m_step = std::move(step);
    m_released = std::move(released);
    Button& button = GetObject().GetOrAddComponent<Button>();
    button.SetOnPress([this](int) { Press(); });
    button.SetOnRelease([this] { Release(); });
    button.SetOnCancel([this] { Cancel(); });
    button.SetOnLeave([this] { Cancel(); });
}

void HoldButton::Press()
{
    m_held = true;
    m_time = -m_timing.delay;
}

void HoldButton::Release()
{
    if (!std::exchange(m_held, false))
        return;
    if (m_time <= 0)
        m_step();
    if (m_released)
        m_released();
}

void HoldButton::Cancel()
{
    if (std::exchange(m_held, false) && m_released)
        m_released();
}

void HoldButton::OnUpdate()
{
    if (!m_held)
        return;
    m_time += Clock::Get().GetDelta();
    if (m_time < m_timing.interval)
        return;
    m_time = 0;
    m_step();
}

} // namespace lantern
