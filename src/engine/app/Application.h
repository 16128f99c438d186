// The main loop of the game, and the events of the system: the application goes to the background and comes back, its
// window is closed, or the system terminates it.
#pragma once

#include "engine/app/WindowInput.h"
#include "engine/draw/Bitmap.h"

#include <chrono>
#include <functional>
#include <optional>

namespace lantern {

enum class TimeStep
{
    Variable, // the real time since the last frame
    Fixed     // the same for every frame, whatever it took: deterministic, and an hour of play takes seconds
};

class Application
{
public:
    static Application& Get();

    // Runs frames until Quit, then the quit callbacks.
    void Run(TimeStep time);
    // One frame, `seconds` after the last one, without drawing it.
    void RunFrame(double seconds);
    void Draw();
    Bitmap CaptureFrame();

    void Quit() { m_quitting = true; } // at the end of this frame
    bool IsQuitting() const { return m_quitting; }

    // The window's close button. The game may answer with a question or a last save, and calls Quit itself; without an
    // answer the application quits at once.
    void RequestClose();
    void SetCloseHandler(std::function<void()> answer) { m_closeHandler = std::move(answer); }
    // Whether the system wants the process to end: SIGTERM, SIGINT, SIGHUP. That is a close request too, but the
    // application quits after a few seconds, whatever the game answers. Scripts don't play meanwhile.
    bool IsTerminating() const;

    // Called when a frame processes its input: scripts play then.
    void SetInputSource(std::function<void()> source) { m_inputSource = std::move(source); }

    // The system sends the game to the background: only time goes on.
    void Pause();
    void Resume();
    // The machine was suspended for this time, which is the same for the game. Only the date has gone on: a timeout
    // that ran before still has the rest of its time.
    void Suspend(std::chrono::milliseconds time);

    void SetTargetFrameRate(int framesPerSecond) { m_targetFrameRate = framesPerSecond; }
    // Draws only every nth frame, to save power.
    void SetRenderInterval(int frames) { m_renderInterval = frames; }

private:
    void WaitForWork() const;
    void PollEvents();
    void Terminate();

    std::function<void()> m_closeHandler;
    std::function<void()> m_inputSource;
    WindowInput m_input;
    int m_targetFrameRate = 60;
    int m_renderInterval = 1;
    bool m_quitting = false;
    std::optional<double> m_terminationDeadline; // in real time; set while the application terminates
    bool m_paused = false;
};

} // namespace lantern
