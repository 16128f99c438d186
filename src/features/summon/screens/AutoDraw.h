// "Auto" on the results of a summon: one draw follows the other. When none can be made now the row ends there, and its
// switch says so.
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
