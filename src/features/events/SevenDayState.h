// Progress in the login rewards of a new player's first week.
#pragma once

#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"

namespace lantern {

class SevenDayState : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Init() { m_day = 0; }
    int GetDay() const { return m_day; } // from 0
    void SetDay(int day) { m_day = day; }
    bool HasReceivablePassStep() const;
    bool IsOpen() const; // started or still available, with rewards left
    void ResetDaily();

    void VisitFields(DocumentFields& document);

private:
    bool IsTooLateToStart() const;

    int m_day = 0;
};

} // namespace lantern
