// CPU time of threads, by which a service charges its clients for their calls.
#pragma once

#include <functional>

namespace lantern {

// CPU seconds that `work` takes on this thread.
double MeasureCpuTime(const std::function<void()>& work);

// Runs work that MeasureCpuTime doesn't count: that of a checkpoint, for example, which serves all clients.
void ExcludeFromCpuTime(const std::function<void()>& work);

} // namespace lantern
