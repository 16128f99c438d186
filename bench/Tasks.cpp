// Overhead of the task scheduler: a thousand coroutines that resume in every frame.
#include "engine/async/Task.h"
#include "Limits.h"

namespace lantern {

static Task<> WaitForever()
{
    for (;;)
        co_await NextFrame();
}

static void ThousandTasksFrame(benchmark::State& state)
{
    for (int i = 0; i < 1000; ++i)
        WaitForever().Forget();
    for (auto _ : state)
        Scheduler::Get().Tick(0, 0);
    Scheduler::Get().EndSession();
}
LIMIT(ThousandTasksFrame, 0.1, "ms");

} // namespace lantern
