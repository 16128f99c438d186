// A reward for every day played, in rounds. The day counts on once something was taken.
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
