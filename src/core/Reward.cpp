/*
 * Turns rewards with a range of amounts into fixed ones, using the shared random generator. Each
 * call of CopyPositive rolls anew, so the amounts shown and granted agree only if both come from
 * the same copy.
 */
#include "core/Reward.h"

#include "core/Random.h"

#include <limits>

namespace lantern {

std::int64_t RewardEntry::RollCount() const
{
    Random& random = Random::Get();
    if (m_nMaxCount <= std::numeric_limits<std::int32_t>::max())
        return random.NextBetween(m_nMinCount, m_nMaxCount);
    // Large amounts are interpolated. The result can exceed the maximum by one.
    const double count = static_cast<double>(m_nMaxCount - m_nMinCount) + 1;
    // The cast drops the fraction: for 0 to 3,000,000,000, a random 0.5 gives 1,500,000,000.
    return static_cast<std::int64_t>(random.NextFloat(0, 1) * count + static_cast<double>(m_nMinCount));
}

RewardList RewardList::CopyPositive() const
{
    RewardList rolled;
    for (const RewardEntry& entry : *this)
        if (const std::int64_t count = entry.RollCount(); count > 0)
            rolled.emplace_back(entry.GetGoodsType(), entry.GetGoodsId(), count, count);
    return rolled;
}

} // namespace lantern
