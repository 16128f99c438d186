// Frame times of the running lobby: a party of sixteen in battle, with all widgets.
#include "Limits.h"
#include "RunningLobby.h"
#include "ui/battle/BattleMap.h"

#include <chrono>
#include <optional>
#include <SDL.h>

namespace lantern {

// CPU time of a frame without rasterisation. Each run starts the game only once.
static void FullFight(benchmark::State& state)
{
    constexpr int frames = 60;
    double seconds = 0;
    for (auto _ : state) {
        const RunningLobby lobby;
        for (int i = 0; i < frames; ++i) {
            const double start = GetThreadCpuSeconds();
            RunningLobby::DrawFrame();
            seconds += GetThreadCpuSeconds() - start;
            SDL_RenderFlush(Window::GetRenderer());
        }
    }
    state.counters["ms a frame"] = seconds * 1000 / frames / static_cast<double>(state.iterations());
}
LIMIT(FullFight, 4.0, "ms a frame");

// The road's map changes every twenty stages, which must not drop frames.
static void NextStretch(benchmark::State& state)
{
    BattleMapVariant variant{.stretch = 0};
    for (auto _ : state) {
        Scene::Get().Clear();
        BuildBattleMap(Scene::Get().GetRoot().AddChild("Map"), "Map_01", variant);
        variant.weatherStretch = ++variant.stretch;
    }
    Scene::Get().Clear();
}
LIMIT(NextStretch, 8.0, "ms");

// Wall-clock time of whole frames with software rasterisation, which uses all cores: the frame time of a player without
// a graphics card.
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
            uint32_t pixel = 0; // reading one waits for the whole frame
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
