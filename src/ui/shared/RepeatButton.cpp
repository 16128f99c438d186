#include "ui/shared/RepeatButton.h"

#include "engine/device/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"

#include <utility>

namespace lantern {

void RepeatButton::SetStep(Timing timing, std::function<void()> step, std::function<void()> released)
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

void RepeatButton::SetAsyncStep(Timing timing, std::function<Task<>()> step, std::function<void()> released)
{
    m_asyncStep = std::move(step);
    const auto tryStep = [this] {
        if (!TryStep())
            Cancel();
    };
    SetStep(timing, tryStep, std::move(released));
}

bool RepeatButton::TryStep()
{
    if (!m_runningStep.IsDone())
        return true;
    if (std::exchange(m_failed, false))
        return false;
    m_runningStep = RunStepAsync(m_asyncStep);
    return true;
}

Task<> RepeatButton::RunStepAsync(std::function<Task<>()> step)
{
    m_failed = true;
    co_await step();
    m_failed = false;
}

void RepeatButton::Press()
{
    m_failed = false;
    m_held = true;
    m_time = -m_timing.delay;
}

void RepeatButton::Release()
{
    if (!std::exchange(m_held, false))
        return;
    if (m_time <= 0)
        m_step();
    if (m_released)
        m_released();
}

void RepeatButton::Cancel()
{
    if (std::exchange(m_held, false) && m_released)
        m_released();
}

void RepeatButton::OnUpdate()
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
