// Fixture for benchmarks of the whole game: an advanced player's lobby, some seconds after the start.
#pragma once

#include "app/StartScene.h"
#include "engine/app/Application.h"
#include "engine/async/Scheduler.h"
#include "engine/device/Paths.h"
#include "engine/draw/Texture.h"
#include "engine/draw/Window.h"
#include "engine/scene/Scene.h"
#include "ui/UIManager.h"

#include <ctime>
#include <filesystem>

namespace lantern {

class RunningLobby
{
public:
    static constexpr double Frame = 1 / 60.0;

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
        Texture::SetSynchronousLoading(true);
        for (int i = 0; i < 10; ++i) // atlas pages are loaded when they are first drawn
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

inline double GetThreadCpuSeconds()
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

} // namespace lantern
