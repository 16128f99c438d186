// "Auto" on the results of a summon: one draw follows the other. When one can't be saved now the row ends there, and
// its switch says so.
#pragma once

#include "cloud/CloudStoreService.h"
#include "engine/async/Task.h"
#include "engine/scene/Ref.h"

namespace lantern {

template <class Results>
Task<> DrawInRow(Ref<Results> results, Task<> draw)
{
    try {
        co_await draw;
        if (results && Cloud().Saves().IsLate())
            results->SetAuto(false);
    } catch (const TaskCancelled&) {
        if (results)
            results->SetAuto(false);
        throw;
    }
}

} // namespace lantern
