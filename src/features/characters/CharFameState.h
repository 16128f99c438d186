// A hero's fame: levels that raise five stats in turn. Each ascension unlocks ten more.
#pragma once

#include "core/StatTypes.h"
#include "player/shared/DocumentFields.h"

namespace lantern {

class OwnedCharacter;

class CharFameState
{
public:
    explicit CharFameState(const OwnedCharacter& owner) : m_owner(owner) {}

    void Init() { m_level = 0; }
    int GetLevel() const { return m_level; }
    void SetLevel(int level) { m_level = level; }

    int GetMaxLevel() const;
    bool CanLevelUp() const;       // each ten levels require one more ascension
    int GetStepIndex() const;      // index of the ten levels to show; the finished ones until the next are unlocked
    double GetLevelUpCost() const; // ARENA_GLOBAL_STONE
    static StatType GetRowStatType(int index);                // stat raised by a level, by its index within ten
    double GetStatBonus(StatType type, int level = -1) const; // per cent; -1: at the current level

    void VisitFields(DocumentFields& fields) { fields.Required("Level", m_level); }

private:
    const OwnedCharacter& m_owner;
    int m_level = 0;
};

} // namespace lantern
