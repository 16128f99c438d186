// The game's clock: time of the frames, and the date. It advances by the real time of each frame; scripts and tests
// step it by hand, so that an hour of play takes seconds and is deterministic.
#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>

namespace lantern {

using UtcTime = std::chrono::sys_time<std::chrono::milliseconds>;

class Clock
{
public:
    static Clock& Get();

    // Begins a frame, `seconds` of real time after the last one.
    void Advance(double seconds);

    double GetDelta() const { return m_delta; }                 // of game time, in this frame
    double GetUnscaledDelta() const { return m_unscaledDelta; } // the same at time scale 1
    double GetTime() const { return m_time; }                   // game time since the start
    double GetRealTime() const { return m_realTime; }           // continues while the game is paused
    uint64_t GetFrame() const { return m_frame; }

    double GetTimeScale() const { return m_timeScale; }
    void SetTimeScale(double scale) { m_timeScale = scale; }

    // UTC of this frame. Any thread may call it.
    UtcTime GetUtcNow() const { return UtcTime(std::chrono::milliseconds(m_utc.load(std::memory_order_relaxed))); }
    void SetUtcNow(UtcTime now);

private:
    Clock();

    double m_timeScale = 1;
    double m_delta = 0;
    double m_unscaledDelta = 0;
    double m_time = 0;
    double m_realTime = 0;
    uint64_t m_frame = 0;
    double m_utcStart = 0; // milliseconds since 1970 at real time 0
    std::atomic<int64_t> m_utc = 0;
};

} // namespace lantern
