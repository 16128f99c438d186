#include "net/RateLimiter.h"

#include <algorithm>
#include <utility>

namespace lantern {

namespace {
constexpr std::chrono::minutes CleanupInterval{10};
constexpr double MaxDebtSeconds = 5; // a client retries for 20
} // namespace

bool RateLimiter::TryAcquire(const std::string& key, Time::time_point now)
{
    if (m_perSecond <= 0)
        return true;
    std::lock_guard lock(m_mutex);
    TokenBucket& bucket = Find(key, now);
    if (bucket.tokens < 1)
        return false;
    --bucket.tokens;
    return true;
}

void RateLimiter::Charge(const std::string& key, double tokens, Time::time_point now)
{
    if (m_perSecond <= 0)
        return;
    std::lock_guard lock(m_mutex);
    TokenBucket& bucket = Find(key, now);
    bucket.tokens = std::max(bucket.tokens - tokens, -MaxDebtSeconds * m_perSecond);
}

RateLimiter::TokenBucket& RateLimiter::Find(const std::string& key, Time::time_point now)
{
    RemoveFullBuckets(now);
    TokenBucket& bucket = m_buckets.try_emplace(key, TokenBucket{m_burst, now}).first->second;
    bucket.tokens = CountTokens(bucket, now);
    bucket.updated = now;
    return bucket;
}

double RateLimiter::CountTokens(const TokenBucket& bucket, Time::time_point now) const
{
    const double passed = std::chrono::duration<double>(now - bucket.updated).count();
    return std::min(m_burst, bucket.tokens + passed * m_perSecond);
}

// Forgets clients, which begin with a full bucket, too.
void RateLimiter::RemoveFullBuckets(Time::time_point now)
{
    if (now - m_lastCleanup < CleanupInterval)
        return;
    m_lastCleanup = now;
    std::erase_if(m_buckets, [&](const auto& entry) {
        return now - entry.second.updated >= CleanupInterval && CountTokens(entry.second, now) >= m_burst;
    });
}

std::shared_ptr<const void> ConcurrencyLimiter::TryAcquire(std::vector<Limit> limits)
{
    const std::lock_guard lock(m_mutex);
    for (const Limit& limit : limits)
        if (const auto count = m_counts.find(limit.key); count != m_counts.end() && count->second >= limit.max)
            return nullptr;
    for (const Limit& limit : limits)
        ++m_counts[limit.key];
    return {this, [limits = std::move(limits)](ConcurrencyLimiter* limiter) { limiter->Release(limits); }};
}

void ConcurrencyLimiter::Release(const std::vector<Limit>& limits)
{
    const std::lock_guard lock(m_mutex);
    for (const Limit& limit : limits)
        if (const auto count = m_counts.find(limit.key); --count->second == 0)
            m_counts.erase(count);
}

} // namespace lantern
