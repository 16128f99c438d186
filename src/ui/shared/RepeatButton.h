// Repeat button: one step for a tap, and one after another while it is held. Sliding off, dragging a list or hiding the
// button ends the hold without a further step.
#pragma once

#include "engine/async/Task.h"
#include "engine/scene/Component.h"

#include <functional>

namespace lantern {

class RepeatButton : public Component
{
public:
    struct Timing
    {
        double delay = 0.3; // before the first repetition
        double interval = 0.005;
    };

    // `released` is called at the end of each hold, for example to save.
    void SetStep(Timing timing, std::function<void()> step, std::function<void()> released = {});
    // Each step waits for the last one. A failure ends the hold.
    void SetAsyncStep(Timing timing, std::function<Task<>()> step, std::function<void()> released = {});
    // Starts a single step unless one is running. False if the last one has failed.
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
    Task<> RunStepAsync(std::function<Task<>()> step);

    Timing m_timing;
    std::function<Task<>()> m_asyncStep;
    Task<> m_runningStep;
    bool m_failed = false; // the last async step; also true while it runs
    std::function<void()> m_step;
    std::function<void()> m_released;
    double m_time = 0; // since the last step; negative during the delay before the first one
    bool m_held = false;
};

} // namespace lantern
