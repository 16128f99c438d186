#include "cloud/DelayedSaves.h"

#include "core/constants/Time.h"

#include <utility>

namespace lantern {

void DelayedSaves::Reset()
{
    m_secondsLeft.fill({});
    m_bNext = false;
    Schedule(SaveKind::QUEST, GameConstants::AutoSaveSeconds);
}

bool DelayedSaves::Tick(double seconds)
{
    bool bDue = std::exchange(m_bNext, false);
    for (std::optional<double>& left : m_secondsLeft) {
        if (!left || (*left -= seconds) >= 0)
            continue;
        left.reset();
        bDue = true;
    }
    return bDue;
}

} // namespace lantern
