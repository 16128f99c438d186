// A button that goes on while it is held: the first step on release or after a moment, then one after another. A finger
// that slides off or drags a list ends the hold without a further step, as does hiding the button.
#pragma once

#include "engine/async/Task.h"
#include "engine/scene/Component.h"

#include <functional>

namespace lantern {

class HoldButton : public Component
{
public:
    struct Timing
    {
        double delay = 0.3; // before the first repetition
        double interval = 0.005;
    };

    // `step` does one step; `released` is called at the end of each hold: the place for a save.
    void SetStep(Timing timing, std::function<void()> step, std::function<void()> released = {});
    // For steps that take time: the next one waits for the last, and one that fails ends the hold.
    void SetAsyncStep(Timing timing, std::function<Task<>()> step, std::function<void()> released = {});
    // One step by itself, unless the last one isn't over. False when that has failed.
    bool TryStep();

    // Ends the hold as a release would, or at once without another step.
    void Release();
    void Cancel();
    bool IsHeld() const { return m_held; }

    void OnShow() override { m_held = false; }
    void OnHide() override { m_held = false; }
    void OnUpdate() override;

private:
    void Press();
    Task<> WorkAsync(std::function<Task<>()> step);

    Timing m_timing;
    std::function<Task<>()> m_slowStep;
    Task<> m_work;
    bool m_failed = false; // what has begun last, unless it is over
    std::function<void()> m_step;
    std::function<void()> m_released;
    double m_time = 0; // since the last step; the wait before the first one counts from below 0
    bool m_held = false;
};

} // namespace lantern
