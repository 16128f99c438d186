#include "engine/app/Application.h"

#include "engine/async/Scheduler.h"
#include "engine/device/Clock.h"
#include "engine/draw/Window.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Scene.h"
#include "engine/sound/Mixer.h"
#include "engine/ui/Layouts.h"

#include <csignal>
#include <ctime>
#include <SDL.h>
#include <utility>

namespace lantern {

namespace {

constexpr double TerminationTimeout = 3; // seconds for a last save

// How long the machine has been suspended since it started.
std::chrono::milliseconds GetSuspendedTime()
{
    const auto read = [](clockid_t clock) {
        timespec time{};
        clock_gettime(clock, &time);
        return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
    };
    return std::chrono::round<std::chrono::milliseconds>(read(CLOCK_BOOTTIME) - read(CLOCK_MONOTONIC));
}

// Closing its terminal ends the game like SIGTERM, unless `nohup` started it.
void HandleHangup()
{
    struct sigaction before{};
    if (sigaction(SIGHUP, nullptr, &before) == 0 && before.sa_handler == SIG_DFL)
        std::signal(SIGHUP, [](int) { std::raise(SIGTERM); });
}

} // namespace

Application& Application::Get()
{
    static Application application;
    return application;
}

void Application::Run(TimeStep time)
{
    m_quitting = false;
    m_terminationDeadline.reset();
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0"); // SDL_QUIT is left to the system
    HandleHangup();
    Window::Get().OutliveDisplay();
    std::chrono::milliseconds suspended = GetSuspendedTime();
    while (!m_quitting) {
        if (time == TimeStep::Fixed) {
            WaitForWork();
            RunFrame(1.0 / m_targetFrameRate);
        } else {
            const double seconds = Window::Get().WaitForFrame(m_targetFrameRate);
            if (const auto absence = GetSuspendedTime() - suspended; absence > std::chrono::seconds(1)) {
                suspended += absence;
                Suspend(absence);
            }
            RunFrame(seconds);
            Layouts::Get().ReloadChangedFiles();
            if (!m_paused)
                Draw();
        }
    }
    Scene::Get().Quit();
}

// The next frame needs the results of all work. While a server doesn't answer, and while the application terminates,
// frames go on in real time instead.
void Application::WaitForWork() const
{
    const std::chrono::duration<double> frame(1.0 / m_targetFrameRate);
    while (!Scheduler::Get().WaitForWork(frame) && !Scheduler::Get().IsWorkStalled() && !IsTerminating())
        ;
}

void Application::RunFrame(double seconds)
{
    Clock& clock = Clock::Get();
    clock.Advance(seconds);
    if (m_terminationDeadline && clock.GetRealTime() >= *m_terminationDeadline)
        Quit();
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
            Terminate();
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
            else if (event.window.event == SDL_WINDOWEVENT_CLOSE)
                RequestClose();
            break;
        }
    }
    if (m_inputSource && !m_terminationDeadline)
        m_inputSource();
}

void Application::Terminate()
{
    if (!m_terminationDeadline)
        m_terminationDeadline = Clock::Get().GetRealTime() + TerminationTimeout;
    RequestClose();
}

// Also true before a frame has handled the signal.
bool Application::IsTerminating() const
{
    SDL_PumpEvents();
    return m_terminationDeadline || SDL_HasEvent(SDL_QUIT);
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

void Application::Suspend(std::chrono::milliseconds time)
{
    const bool wasPaused = m_paused;
    Pause();
    Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + time);
    if (!wasPaused)
        Resume();
}

} // namespace lantern
