// Synchronizes the game's clock with the time service of Edition.h, so that changing the device's clock gains nothing.
// After the first response the clock never goes back. Without a time service, the game uses the device's clock.
#pragma once

#include "engine/async/Task.h"
#include "engine/device/Clock.h"
#include "engine/scene/MonoSingleton.h"

#include <functional>
#include <optional>

namespace lantern {

class TimeManager : public MonoSingletonT<TimeManager>
{
public:
    // Requests the time once; nullopt after an error.
    using Source = std::function<Task<std::optional<UtcTime>>()>;
    void SetSource(Source source) { m_source = std::move(source); }

    // Requests the time every second until the first response, for a minute at most, then every ten minutes.
    void Init();
    bool IsTimeKnown() const { return m_bKnown; }

    void OnPause(bool paused) override;
    void OnFocus() override { RequestTime().Forget(); }

private:
    Task<> RequestTime();

    Source m_source;
    Routine m_requests;
    bool m_bKnown = false;
};

} // namespace lantern
