#include "net/CallLimits.h"

#include <algorithm>
#include <utility>

namespace lantern {

namespace {
constexpr std::chrono::minutes Memory{10};
constexpr double LongestDebt = 5; // seconds; a game asks again for 20
} // namespace

bool CallLimits::Take(const std::string& caller, Time::time_point now)
{
    if (m_perSecond <= 0)
        return true;
    std::lock_guard lock(m_mutex);
    Account& account = Find(caller, now);
    if (account.left < 1)
        return false;
    --account.left;
    return true;
}

void CallLimits::Charge(const std::string& caller, double calls, Time::time_point now)
{
    if (m_perSecond <= 0)
        return;
    std::lock_guard lock(m_mutex);
    double& left = Find(caller, now).left;
    left = std::max(left - calls, -LongestDebt * m_perSecond);
}

CallLimits::Account& CallLimits::Find(const std::string& caller, Time::time_point now)
{
    ForgetOld(now);
    Account& account = m_accounts.try_emplace(caller, Account{m_atOnce, now}).first->second;
    account.left = CountLeft(account, now);
    account.seen = now;
    return account;
}

double CallLimits::CountLeft(const Account& account, Time::time_point now) const
{
    const double passed = std::chrono::duration<double>(now - account.seen).count();
    return std::min(m_atOnce, account.left + passed * m_perSecond);
}

// Whoever was forgotten has all that he may again.
void CallLimits::ForgetOld(Time::time_point now)
{
    if (now - m_cleared < Memory)
        return;
    m_cleared = now;
    std::erase_if(m_accounts, [&](const auto& entry) {
        return now - entry.second.seen >= Memory && CountLeft(entry.second, now) >= m_atOnce;
    });
}

std::shared_ptr<const void> PlacesAtOnce::Take(std::vector<Caller> callers)
{
    const std::lock_guard lock(m_mutex);
    for (const Caller& caller : callers)
        if (const auto count = m_counts.find(caller.name); count != m_counts.end() && count->second >= caller.most)
            return nullptr;
    for (const Caller& caller : callers)
        ++m_counts[caller.name];
    return {this, [callers = std::move(callers)](PlacesAtOnce* places) { places->GiveBack(callers); }};
}

void PlacesAtOnce::GiveBack(const std::vector<Caller>& callers)
{
    const std::lock_guard lock(m_mutex);
    for (const Caller& caller : callers)
        if (const auto count = m_counts.find(caller.name); --count->second == 0)
            m_counts.erase(count);
}

} // namespace lantern
