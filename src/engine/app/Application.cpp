#include "engine/app/Application.h"

#include "engine/async/Scheduler.h"
#include "engine/device/Clock.h"
#include "engine/draw/Window.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Scene.h"
#include "engine/sound/Mixer.h"
#include "engine/ui/Layouts.h"

#include <SDL.h>
#include <utility>

namespace lantern {

Application& Application::Get()
{
    static Application application;
    return application;
}

void Application::Run(TimeStep time)
{
    m_quitting = false;
    while (!m_quitting) {
        if (time == TimeStep::Fixed) {
            Scheduler::Get().WaitForWork();
            RunFrame(1.0 / m_targetFrameRate);
        } else {
            RunFrame(Window::Get().WaitForFrame(m_targetFrameRate));
            Layouts::Get().ReloadChangedFiles();
            if (!m_paused)
                Draw();
        }
    }
    Scene::Get().Quit();
}

void Application::RunFrame(double seconds)
{
    Clock& clock = Clock::Get();
    clock.Advance(seconds);
    Scene::Get().GetRoot().SetSizeDelta(Window::Get().GetView().size);
    PollEvents();
    if (!m_paused) {
        Scene::Get().Update();
        Scheduler::Get().Tick(clock.GetTime(), clock.GetRealTime());
        Tween::Update(clock.GetDelta());
        Scene::Get().LateUpdate();
    }
    Scene::Get().EndFrame();
    Mixer::Get().Advance(seconds);
    m_input.EndFrame();
}

void Application::Draw()
{
    Window& window = Window::Get();
    if (!window.IsVisible() || Clock::Get().GetFrame() % m_renderInterval != 0)
        return;
    Scene::Get().Draw(window.BeginFrame());
    window.EndFrame();
}

Bitmap Application::CaptureFrame()
{
    Scene::Get().Draw(Window::Get().BeginFrame());
    return Window::Get().CaptureFrame();
}

void Application::PollEvents()
{
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        m_input.HandleEvent(event);
        switch (event.type) {
        case SDL_QUIT:
            RequestClose();
            break;
        case SDL_APP_WILLENTERBACKGROUND:
            Pause();
            break;
        case SDL_APP_DIDENTERFOREGROUND:
            Resume();
            break;
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED)
                Scene::Get().Focus();
            break;
        }
    }
    if (m_inputSource)
        m_inputSource();
}

void Application::RequestClose()
{
    if (m_closeHandler)
        m_closeHandler();
    else
        Quit();
}

void Application::Pause()
{
    if (!std::exchange(m_paused, true))
        Scene::Get().Pause(true);
}

void Application::Resume()
{
    if (std::exchange(m_paused, false))
        Scene::Get().Pause(false);
}

} // namespace lantern
