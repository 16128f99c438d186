// Banner with the icon and name of a skill, above the unit that uses it.
#pragma once

#include "ui/battle/FloatingText.h"

namespace lantern {

class TextSkill : public FloatingText
{
public:
    void Reset(const BattleUnit& unit, int skillId);

protected:
    Animation GetAnimation(float time) const override;

private:
    float m_scale = 1;
};

} // namespace lantern
