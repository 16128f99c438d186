// Progress in the daily login rewards, which repeat in rounds. Days only count after the first reward has been claimed.
#pragma once

#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"

namespace lantern {

class AttendanceState : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Init() { m_dayIndex = 0; }
    int GetDayIndex() const { return m_dayIndex; } // from 0
    void SetDayIndex(int day) { m_dayIndex = day; }
    bool HasReceivablePassStep() const;
    void ResetDaily();

    void VisitFields(DocumentFields& document);

private:
    int m_dayIndex = 0;
};

} // namespace lantern
