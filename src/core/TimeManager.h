// Sets the game's clock by the time service that this edition names, and never back, so that a player wins nothing by
// changing the device's clock. Without a time service the device's clock counts.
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
    // One request; nothing when it brought no answer.
    using Source = std::function<Task<std::optional<UtcTime>>()>;
    void SetSource(Source source) { m_source = std::move(source); }

    // Requests the time anew: once a second for a minute, then every ten minutes.
    void Init();
    bool IsTimeKnown() const { return m_bKnown; }

    void OnPause(bool paused) override;
    void OnFocus() override { RequestTime().Forget(); }

private:
    Task<> RequestTime();

    Source m_source;
    Routine m_asking;
    bool m_bKnown = false;
};

} // namespace lantern
