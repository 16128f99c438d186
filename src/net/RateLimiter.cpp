#include "net/RateLimiter.h"

#include <algorithm>
#include <utility>

namespace lantern {

namespace {
constexpr std::chrono::minutes Memory{10};
constexpr double LongestDebt = 5; // seconds; a client retries for 20
} // namespace

bool RateLimiter::TryAcquire(const std::string& caller, Time::time_point now)
{
    if (m_perSecond <= 0)
        return true;
    std::lock_guard lock(m_mutex);
    TokenBucket& bucket = Find(caller, now);
    if (bucket.left < 1)
        return false;
    --bucket.left;
    return true;
}

void RateLimiter::Charge(const std::string& caller, double calls, Time::time_point now)
{
    if (m_perSecond <= 0)
        return;
    std::lock_guard lock(m_mutex);
    double& left = Find(caller, now).left;
    left = std::max(left - calls, -LongestDebt * m_perSecond);
}

RateLimiter::TokenBucket& RateLimiter::Find(const std::string& caller, Time::time_point now)
{
    ForgetOld(now);
    TokenBucket& bucket = m_buckets.try_emplace(caller, TokenBucket{m_atOnce, now}).first->second;
    bucket.left = CountLeft(bucket, now);
    bucket.seen = now;
    return bucket;
}

double RateLimiter::CountLeft(const TokenBucket& bucket, Time::time_point now) const
{
    const double passed = std::chrono::duration<double>(now - bucket.seen).count();
    return std::min(m_atOnce, bucket.left + passed * m_perSecond);
}

// Removes only full buckets: a new one is full, too.
void RateLimiter::ForgetOld(Time::time_point now)
{
    if (now - m_cleared < Memory)
        return;
    m_cleared = now;
    std::erase_if(m_buckets, [&](const auto& entry) {
        return now - entry.second.seen >= Memory && CountLeft(entry.second, now) >= m_atOnce;
    });
}

std::shared_ptr<const void> ConcurrencyLimiter::TryAcquire(std::vector<Caller> callers)
{
    const std::lock_guard lock(m_mutex);
    for (const Caller& caller : callers)
        if (const auto count = m_counts.find(caller.name); count != m_counts.end() && count->second >= caller.most)
            return nullptr;
    for (const Caller& caller : callers)
        ++m_counts[caller.name];
    return {this, [callers = std::move(callers)](ConcurrencyLimiter* places) { places->GiveBack(callers); }};
}

void ConcurrencyLimiter::GiveBack(const std::vector<Caller>& callers)
{
    const std::lock_guard lock(m_mutex);
    for (const Caller& caller : callers)
        if (const auto count = m_counts.find(caller.name); --count->second == 0)
            m_counts.erase(count);
}

} // namespace lantern
