// Asks the time that counts. Nobody wins a day by setting the device's clock forward: where this edition names a time
// service, the game's clock follows that one, and never goes back. Without one the clock is that of the machine, which
// is where the documents stand, too.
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

    // Time is not known again, and is asked for: once a second for a minute, then every ten minutes.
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
