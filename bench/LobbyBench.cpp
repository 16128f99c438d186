// The lobby as one leaves it running: a party of sixteen in full fight, with everything around it.
#include "engine/world/BattleMap.h"
#include "Limits.h"
#include "RunningLobby.h"

#include <chrono>
#include <optional>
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

// The road changes its look every twenty stages, which must not cause a pause.
static void NextStretch(benchmark::State& state)
{
    BattleMapVariant variant{.stretch = 0};
    for (auto _ : state) {
        Scene::Get().Clear();
        BuildBattleMap(Scene::Get().GetRoot().AddChild("Map"), "Map_01", variant);
        variant.air = ++variant.stretch;
    }
    Scene::Get().Clear();
}
LIMIT(NextStretch, 8.0, "ms");

// Whole frames with their pixels, by the clock on the wall: what a player sees without a graphics card, where all cores
// fill the pixels together.
static void MeasurePixels(benchmark::State& state, std::optional<PopupId> screen)
{
    constexpr int frames = 60;
    std::chrono::duration<double, std::milli> time{};
    for (auto _ : state) {
        const RunningLobby lobby;
        if (screen) {
            UIManager::Instance().OpenScreen(*screen);
            RunningLobby::Run(1);
            RunningLobby::DrawFrame();
        }
        const auto start = std::chrono::steady_clock::now();
        for (int i = 0; i < frames; ++i) {
            RunningLobby::DrawFrame();
            uint32_t pixel = 0; // asking for one waits for all
            const SDL_Rect corner{0, 0, 1, 1};
            SDL_RenderReadPixels(Window::GetRenderer(), &corner, SDL_PIXELFORMAT_RGBA32, &pixel, sizeof(pixel));
        }
        time += std::chrono::steady_clock::now() - start;
    }
    state.counters["ms a frame"] = time.count() / frames / static_cast<double>(state.iterations());
}

static void FullFightPixels(benchmark::State& state)
{
    MeasurePixels(state, std::nullopt);
}
LIMIT(FullFightPixels, 16.0, "ms a frame");

static void HeroListPixels(benchmark::State& state)
{
    MeasurePixels(state, PopupId::UIPopupChar);
}
LIMIT(HeroListPixels, 16.0, "ms a frame");

} // namespace lantern
