/*
 * Computes the level band and level bonus of an Ifrit and serializes its two counters.
 */
#include "player/shared/Ifrit.h"

#include <algorithm>

namespace lantern {

int Ifrit::GetTier() const
{
    // Five bands of twenty levels, then bands of ten.
    const int tier = m_level < 100 ? m_level / 20 + 1 : m_level / 10 - 4;
    // Level 200, the maximum after 39 breakthroughs, gives 20 - 4 = 16.
    return std::clamp(tier, 1, 16);
}

void Ifrit::VisitFields(DocumentFields& fields)
{
    fields.Required("Level", m_level);
    fields.Required("BreakThrough", m_breakThrough);
}

// Levels 1 and 2 together give 1.04 + 1.08 = 2.12.
double CharIfrit::GetLevelBonusSum(int extra) const
{
    double sum = 0;
    for (int level = 1; level <= m_level + extra; ++level)
        sum += 1 + 0.04 * level;
    return sum;
}

} // namespace lantern
