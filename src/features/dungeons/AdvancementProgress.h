// Progress in the trials, which are battles against fixed parties. The latest victory sets the stat bonus of all
// heroes.
#pragma once

#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"

namespace lantern {

class AdvancementRow;

class AdvancementProgress : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Init() { m_step = 0; }
    int GetStep() const { return m_step; } // trials won
    void SetStep(int step) { m_step = step; }
    const AdvancementRow& GetCurrentRow() const;  // the next trial
    const AdvancementRow& GetPreviousRow() const; // the latest victory
    double GetStatBonus() const;                  // per cent

    void VisitFields(DocumentFields& document);

private:
    int m_step = 0;
};

} // namespace lantern
