/*
 * Measures work by the CPU clock of the calling thread, less a sum per thread to which
 * ExcludeFromCpuTime adds.
 */
#include "engine/device/CpuTime.h"

#include <ctime>

namespace lantern {

namespace {

double GetThreadTime() // CPU seconds
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

thread_local double excludedTime = 0; // CPU seconds

} // namespace

double MeasureCpuTime(const std::function<void()>& work)
{
    // The sum is subtracted at both ends, so that earlier exclusions cancel out: 5 s on the clock
    // with 2 s excluded during the work give 3.
    const double begin = GetThreadTime() - excludedTime;
    work();
    return GetThreadTime() - excludedTime - begin;
}

void ExcludeFromCpuTime(const std::function<void()>& work)
{
    const double begin = GetThreadTime();
    work();
    excludedTime += GetThreadTime() - begin;
}

} // namespace lantern
