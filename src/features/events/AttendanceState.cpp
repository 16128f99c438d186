#include "features/events/AttendanceState.h"

#include "features/shop/EventPassProgress.h"
#include "player/PlayerData.h"

namespace lantern {

bool AttendanceState::HasReceivablePassStep() const
{
    return Player().PassProgress().HasClaimableStep(PassType::ATTEND);
}

void AttendanceState::ResetDaily()
{
    EventPassProgress& passes = Player().PassProgress();
    if (m_dayIndex == 0 && !passes.HasAnyClaimed(PassType::ATTEND))
        return;
    ++m_dayIndex;
    // Starts the next round when nothing is left to claim. Its pass has to be bought again.
    if (m_dayIndex >= static_cast<int>(passes.GetSteps(PassType::ATTEND).size()) && !HasReceivablePassStep()) {
        m_dayIndex = 0;
        passes.ResetPass(PassType::ATTEND);
    }
}

void AttendanceState::VisitFields(DocumentFields& document)
{
    document.Map("Attend1", [this](DocumentFields& fields) { fields.Required("Index", m_dayIndex); });
}

} // namespace lantern
