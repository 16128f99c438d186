// Current day of the daily login rewards, which are the steps of a pass (see EventPassProgress). A new round begins
// once all have been claimed. Days only count after the first reward has been claimed.
#pragma once

#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"

namespace lantern {

class AttendanceState : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Init() { m_dayIndex = 0; }
    int GetDayIndex() const { return m_dayIndex; } // from 0; beyond the last reward while some are unclaimed
    void SetDayIndex(int day) { m_dayIndex = day; }
    bool HasReceivablePassStep() const;
    void ResetDaily();

    void VisitFields(DocumentFields& document);

private:
    int m_dayIndex = 0;
};

} // namespace lantern
