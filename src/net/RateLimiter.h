// Rate limits: a token bucket for each client.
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

    RateLimiter(double perSecond, double atOnce) : m_perSecond(perSecond), m_atOnce(atOnce) {} // 0 a second: no limit

    bool TryAcquire(const std::string& caller, Time::time_point now = Time::now());
    // Takes further tokens for an expensive call. The bucket may go below zero, by what it gains in five seconds.
    void Charge(const std::string& caller, double calls, Time::time_point now = Time::now());

private:
    struct TokenBucket
    {
        double left;
        Time::time_point seen;
    };
    TokenBucket& Find(const std::string& caller, Time::time_point now);
    double CountLeft(const TokenBucket& bucket, Time::time_point now) const;
    void ForgetOld(Time::time_point now);

    const double m_perSecond;
    const double m_atOnce;
    std::mutex m_mutex;
    std::unordered_map<std::string, TokenBucket> m_buckets; // guarded
    Time::time_point m_cleared{};
};

// Limits how many permits a client holds at the same time.
class ConcurrencyLimiter
{
public:
    struct Caller
    {
        std::string name;
        int most;
    };
    // A permit that counts for all of these callers until it is destroyed. None when one of them is at its limit.
    std::shared_ptr<const void> TryAcquire(std::vector<Caller> callers);

private:
    void GiveBack(const std::vector<Caller>& callers);

    std::mutex m_mutex;
    std::unordered_map<std::string, int> m_counts; // guarded
};

} // namespace lantern
