#include "ui/shared/HoldButton.h"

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

void HoldButton::SetAsyncStep(Timing timing, std::function<Task<>()> step, std::function<void()> released)
{
    m_slowStep = std::move(step);
    const auto stepOn = [this] {
        if (!TryStep())
            Cancel();
    };
    SetStep(timing, stepOn, std::move(released));
}

bool HoldButton::TryStep()
{
    if (!m_work.IsDone())
        return true;
    if (std::exchange(m_failed, false))
        return false;
    m_work = WorkAsync(m_slowStep);
    return true;
}

Task<> HoldButton::WorkAsync(std::function<Task<>()> step)
{
    m_failed = true;
    co_await step();
    m_failed = false;
}

void HoldButton::Press()
{
    m_failed = false;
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
