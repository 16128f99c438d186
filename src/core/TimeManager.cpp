/*
 * Sets the game's clock from a time source: with tries every second until the first answer, then
 * every ten minutes and whenever the game resumes. Init starts this and picks the web service if
 * no source is set yet. If there is still none, the time counts as known and no request is made.
 */
#include "core/TimeManager.h"

#include "core/Edition.h"
#include "engine/web/WebRequest.h"

namespace lantern {

namespace {

constexpr int MaxFirstRequests = 60;
constexpr double RefreshSeconds = 600;

Task<std::optional<UtcTime>> FetchServerTime()
{
    const WebResponse response = co_await RequestWeb({.url = GameConstants::TimeServiceUrl});
    co_return response.error.empty() ? ParseWebDate(response.body) : std::nullopt;
}

} // namespace

void TimeManager::Init()
{
    // Only over TLS: a forged response could block all periodic resets for years.
    if (!m_source && GameConstants::TimeServiceUrl.starts_with("https://"))
        m_source = FetchServerTime;
    // Init can run again: the earlier routine is stopped first, so that two never send requests
    // side by side.
    m_requests.Stop();
    m_bKnown = !m_source;
    if (m_bKnown)
        return;
    m_requests = StartRoutine(GetTaskScope(), [this]() -> Task<> {
        for (int i = 0; i < MaxFirstRequests && !m_bKnown; ++i) {
            // The request isn't awaited, so a slow answer doesn't hold up the next try, and
            // several can be under way at once.
            RequestTime().Forget();
            co_await DelayReal(1);
        }
        for (;;) {
            co_await DelayReal(RefreshSeconds);
            RequestTime().Forget();
        }
    });
}

void TimeManager::OnPause(bool paused)
{
    if (!paused)
        RequestTime().Forget();
}

Task<> TimeManager::RequestTime()
{
    if (!m_source)
        co_return;
    const std::optional<UtcTime> utc = co_await m_source();
    // The first answer may move the clock either way. Later ones only move it forward, so a late
    // answer can't make time that has passed come again.
    if (!utc || (m_bKnown && *utc <= Clock::Get().GetUtcNow()))
        co_return;
    Clock::Get().SetUtcNow(*utc);
    m_bKnown = true;
}

} // namespace lantern
