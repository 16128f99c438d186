/*
 * Adds up game time and real time separately and derives the date from the real one; the system's
 * date is read once, at construction.
 */
#include "engine/device/Clock.h"

#include <algorithm>

namespace lantern {

namespace {
constexpr double FrameStepLimit = 1.0 / 3; // seconds of game time; after a longer stall only real time jumps
} // namespace

Clock& Clock::Get()
{
    static Clock clock;
    return clock;
}

Clock::Clock()
{
    SetUtcNow(std::chrono::time_point_cast<std::chrono::milliseconds>(std::chrono::system_clock::now()));
}

void Clock::Advance(double seconds)
{
    m_realTime += seconds;
    // At scale 1, a stall of 2 s moves game time by 1/3 s, but real time and the date by 2 s.
    m_unscaledDelta = std::min(seconds, FrameStepLimit);
    m_delta = m_unscaledDelta * m_timeScale;
    m_time += m_delta;
    ++m_frame;
    m_utc.store(static_cast<int64_t>(m_utcStart + m_realTime * 1000), std::memory_order_relaxed);
}

void Clock::SetUtcNow(UtcTime now)
{
    // Puts the origin before `now` by the real time so far, so that Advance continues from `now`:
    // at real time 5 s, 5000 ms before it.
    m_utcStart = static_cast<double>(now.time_since_epoch().count()) - m_realTime * 1000;
    m_utc.store(now.time_since_epoch().count(), std::memory_order_relaxed);
}

} // namespace lantern
