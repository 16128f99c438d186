// The lobby as one leaves it running: a party of sixteen in full fight, with everything around it.
#include "app/StartScene.h"
#include "engine/app/Application.h"
#include "engine/async/Scheduler.h"
#include "engine/device/Paths.h"
#include "engine/draw/Texture.h"
#include "engine/draw/Window.h"
#include "engine/scene/Scene.h"
#include "Limits.h"
#include "ui/UIManager.h"

#include <chrono>
#include <ctime>
#include <SDL.h>

namespace lantern {

namespace {

constexpr double Frame = 1 / 60.0;

// The game of a player who has come far, some seconds after the start.
class RunningLobby
{
public:
    RunningLobby()
    {
        Paths::Get().profile = m_folder / "profile";
        Paths::Get().world = m_folder / "world";
        Window::Get().Open({.width = 540, .height = 960, .headless = true});
        Scene::Get().GetRoot().AddChild("StartScene").AddComponent<StartScene>("late");
        Run(1);
        if (UIPopupBase* story = UIManager::Instance().GetOpenPopup(PopupId::UIPopupStory))
            story->OnClickEsc();
        Run(8);
        Texture::SetPatient(true);
        for (int i = 0; i < 10; ++i) // pages of pictures are read when they are drawn for the first time
            DrawFrame();
    }
    ~RunningLobby()
    {
        Scene::Get().Quit();
        Scene::Get().Clear();
        Window::Get().Close();
        std::filesystem::remove_all(m_folder);
    }

    static void Run(double seconds)
    {
        for (double time = 0; time < seconds; time += Frame) {
            Scheduler::Get().WaitForWork();
            Application::Get().RunFrame(Frame);
        }
    }

    static void DrawFrame()
    {
        Application::Get().RunFrame(Frame);
        Painter& painter = Window::Get().BeginFrame();
        Scene::Get().Draw(painter);
        painter.Submit(Window::GetRenderer());
    }

private:
    const std::filesystem::path m_folder = std::filesystem::temp_directory_path() / "lanternroad-bench";
};

double GetProcessorTime(clockid_t clock) // in seconds
{
    timespec time{};
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

// What all threads do for a frame and its pixels, in seconds.
double MeasureWholeFrame(int frames)
{
    const double start = GetProcessorTime(CLOCK_PROCESS_CPUTIME_ID);
    for (int i = 0; i < frames; ++i) {
        Application::Get().RunFrame(1.0 / Application::Get().GetTargetFrameRate());
        Application::Get().Draw();
    }
    return (GetProcessorTime(CLOCK_PROCESS_CPUTIME_ID) - start) / frames;
}

} // namespace

// All that the processor does for a frame, up to the pixels. The game is started for it only once in a run.
static void FullFight(benchmark::State& state)
{
    constexpr int frames = 60;
    double seconds = 0;
    for (auto _ : state) {
        const RunningLobby lobby;
        for (int i = 0; i < frames; ++i) {
            const double start = GetProcessorTime(CLOCK_THREAD_CPUTIME_ID);
            RunningLobby::DrawFrame();
            seconds += GetProcessorTime(CLOCK_THREAD_CPUTIME_ID) - start;
            SDL_RenderFlush(Window::GetRenderer());
        }
    }
    state.counters["ms a frame"] = seconds * 1000 / frames / static_cast<double>(state.iterations());
}
LIMIT(FullFight, 4.0, "ms a frame");

// Without a graphics card: sixty frames a second leave 16 ms for each, its pixels included.
static void FullFightPixels(benchmark::State& state)
{
    for (auto _ : state) {
        const RunningLobby lobby;
        const auto start = std::chrono::steady_clock::now();
        MeasureWholeFrame(60);
        const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
        state.counters["ms until shown"] = time.count() / 60;
    }
}
LIMIT(FullFightPixels, 16.0, "ms until shown");

// The sleep screen over the running battle, at its frames a second.
static void Asleep(benchmark::State& state)
{
    for (auto _ : state) {
        const RunningLobby lobby;
        UIManager::Instance().OpenScreen(PopupId::UIPopupSleep);
        RunningLobby::Run(2);
        state.counters["% of a core"] = MeasureWholeFrame(120) * Application::Get().GetTargetFrameRate() * 100;
    }
}
LIMIT(Asleep, 12.0, "% of a core");

} // namespace lantern
