// Runs one automatic draw for the result screens of summons and clovers; switches "auto" off if it is cancelled.
#pragma once

#include "engine/async/Task.h"
#include "engine/scene/WeakRef.h"

namespace lantern {

template <class Results>
Task<> RunAutoDraw(WeakRef<Results> results, Task<> draw)
{
    try {
        co_await draw;
    } catch (const TaskCancelled&) {
        if (results)
            results->SetAuto(false);
        throw;
    }
}

} // namespace lantern
