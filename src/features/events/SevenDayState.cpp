/*
 * Counts the days of the login rewards, one for each ResetDaily until SevenDayCount is reached,
 * and works out whether they are still open; the pass steps decide whether anything is left to
 * claim.
 */
#include "features/events/SevenDayState.h"

#include "core/constants/Events.h"
#include "features/shop/EventPassProgress.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"

namespace lantern {

bool SevenDayState::HasReceivablePassStep() const
{
    return Player().PassProgress().HasClaimableStep(PassType::SEVENDAY);
}

bool SevenDayState::IsTooLateToStart() const
{
    // Applies only on day 0: once a first day has been counted, the deadline no longer matters.
    return m_day == 0 && Player().Profile().GetServerTimeDay() > GameConstants::SevenDayStartDeadline;
}

bool SevenDayState::IsOpen() const
{
    return !IsTooLateToStart() && (m_day < GameConstants::SevenDayCount || HasReceivablePassStep());
}

void SevenDayState::ResetDaily()
{
    if (IsTooLateToStart() && !Player().PassProgress().HasAnyClaimed(PassType::SEVENDAY))
        return;
    if (m_day >= GameConstants::SevenDayCount)
        return;
    ++m_day;
}

void SevenDayState::VisitFields(DocumentFields& document)
{
    document.Map("SevenDay", [this](DocumentFields& fields) { fields.Required("Index", m_day); });
}

} // namespace lantern
