// Limits for each client: the rate of its calls (token bucket), and how many run at the same time.
#pragma once

#include <chrono>
#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

namespace lantern {

class RateLimiter
{
public:
    using Time = std::chrono::steady_clock;

    RateLimiter(double perSecond, double burst) : m_perSecond(perSecond), m_burst(burst) {} // perSecond 0: no limit

    bool TryAcquire(const std::string& key, Time::time_point now = Time::now());
    // Takes further tokens for an expensive call. The bucket may go below zero, by what it gains in five seconds.
    void Charge(const std::string& key, double tokens, Time::time_point now = Time::now());

private:
    struct TokenBucket
    {
        double tokens;
        Time::time_point updated;
    };
    TokenBucket& Find(const std::string& key, Time::time_point now);
    double CountTokens(const TokenBucket& bucket, Time::time_point now) const;
    void RemoveFullBuckets(Time::time_point now);

    const double m_perSecond;
    const double m_burst;
    std::mutex m_mutex;
    std::unordered_map<std::string, TokenBucket> m_buckets; // guarded
    Time::time_point m_lastCleanup{};
};

// A semaphore for each client: limits how many permits it holds at the same time.
class ConcurrencyLimiter
{
public:
    struct Limit
    {
        std::string key;
        int max;
    };
    // A permit that counts for all of these keys until it is destroyed. None when one of them has reached its limit.
    std::shared_ptr<const void> TryAcquire(std::vector<Limit> limits);

private:
    void Release(const std::vector<Limit>& limits);

    std::mutex m_mutex;
    std::unordered_map<std::string, int> m_counts; // guarded
};

} // namespace lantern
