// The lobby as one leaves it running: a party of sixteen in full fight, with everything around it.
#include "Limits.h"
#include "RunningLobby.h"

#include <SDL.h>

namespace lantern {

// All that the processor does for a frame, up to the pixels. The game is started for it only once in a run.
static void FullFight(benchmark::State& state)
{
    constexpr int frames = 60;
    double seconds = 0;
    for (auto _ : state) {
        const RunningLobby lobby;
        for (int i = 0; i < frames; ++i) {
            const double start = GetThreadTime();
            RunningLobby::DrawFrame();
            seconds += GetThreadTime() - start;
            SDL_RenderFlush(Window::GetRenderer());
        }
    }
    state.counters["ms a frame"] = seconds * 1000 / frames / static_cast<double>(state.iterations());
}
LIMIT(FullFight, 4.0, "ms a frame");

} // namespace lantern
