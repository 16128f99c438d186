// The rewards of a new player's first week.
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
    bool IsOpen() const; // it has begun or may still begin, and something is left in it
    void ResetDaily();

    void VisitFields(DocumentFields& document);

private:
    bool IsTooLateToStart() const;

    int m_day = 0;
};

} // namespace lantern
