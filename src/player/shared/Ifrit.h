// The companion of heroes and pets of the top rarity, with a level and breakthroughs of its own.
#pragma once

#include "player/shared/DocumentFields.h"

namespace lantern {

class Ifrit
{
public:
    void Init() { m_level = m_breakThrough = 0; }

    int GetLevel() const { return m_level; }
    void SetLevel(int level) { m_level = level; }
    int GetBreakThrough() const { return m_breakThrough; }
    void SetBreakThrough(int count) { m_breakThrough = count; }

    int GetMaxLevel() const { return m_breakThrough * 5 + 5; }
    static constexpr int GetMaxBreakThrough() { return 39; }
    bool CanBreakThrough() const { return m_level >= GetMaxLevel() && m_breakThrough < GetMaxBreakThrough(); }
    double GetLevelUpCost() const { return m_level * 200.0 + 3000; } // IFRIT
    // Level band; also the cards of its owner that the next breakthrough costs.
    int GetTier() const;

    void VisitFields(DocumentFields& fields);

protected:
    int m_level = 0;
    int m_breakThrough = 0;
};

using PetIfrit = Ifrit;

class CharIfrit : public Ifrit
{
public:
    // Stat bonus of the hero in per cent, with `extra` additional levels.
    double GetLevelBonusSum(int extra) const;
};

} // namespace lantern
