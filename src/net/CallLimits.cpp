#include "net/CallLimits.h"

#include <algorithm>

namespace lantern {

bool CallLimits::Take(const std::string& caller, Time::time_point now)
{
    if (m_perSecond <= 0)
        return true;
    std::lock_guard lock(m_mutex);
    ForgetFull(now);
    Account& account = m_accounts.try_emplace(caller, Account{m_atOnce, now}).first->second;
    const double passed = std::chrono::duration<double>(now - account.seen).count();
    account.left = std::min(m_atOnce, account.left + passed * m_perSecond);
    account.seen = now;
    if (account.left < 1)
        return false;
    --account.left;
    return true;
}

// Whoever has saved up everything again is as good as unknown.
void CallLimits::ForgetFull(Time::time_point now)
{
    const std::chrono::duration<double> toFull(m_atOnce / m_perSecond);
    if (now - m_cleared < toFull)
        return;
    m_cleared = now;
    std::erase_if(m_accounts, [&](const auto& entry) { return now - entry.second.seen >= toFull; });
}

} // namespace lantern
