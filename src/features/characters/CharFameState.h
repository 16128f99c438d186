// A hero's fame: levels that raise five stats in turn, ten for each ascension.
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
    bool CanLevelUp() const;       // the next ten levels take one more ascension
    int GetStepIndex() const;      // ten levels that a screen shows, from 0; finished ones until the next are open
    double GetLevelUpCost() const; // ARENA_GLOBAL_STONE
    static StatType GetRowStatType(int index); // stat that the level at this place of a step raises, from 0
    double GetStatBonus(StatType type, int level = -1) const; // per cent; -1: at the level reached

    void VisitFields(DocumentFields& fields) { fields.Required("Level", m_level); }

private:
    const OwnedCharacter& m_owner;
    int m_level = 0;
};

} // namespace lantern
