// Double rewards ("hot time") for the first kills of a day in the lobby's battle.
#pragma once

#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"

namespace lantern {

class HotTimeState : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Clear() { m_monsterKill = 0; }
    double GetMonsterKill() const { return m_monsterKill; }
    void SetMonsterKill(double kills) { m_monsterKill = kills; }
    bool IsBoostOwned() const; // the monthly product that doubles the limit
    double GetBoostLimit() const { return IsBoostOwned() ? 20000 : 10000; }
    void ResetDaily() { m_monsterKill = 0; }

    // Stored with the player's base data. Older documents don't have this field.
    void VisitFields(DocumentFields& fields) { fields.Optional("HotTimeMonsterKill", m_monsterKill); }

private:
    double m_monsterKill = 0;
};

} // namespace lantern
