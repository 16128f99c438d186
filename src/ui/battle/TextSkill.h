// A skill calls its name over whoever uses it.
#pragma once

#include "ui/battle/UnitFloat.h"

namespace lantern {

class TextSkill : public UnitFloat
{
public:
    void Reset(const BattleUnit& unit, int skillId);

protected:
    Moment FindMoment(float time) const override;

private:
    float m_size = 1;
};

} // namespace lantern
