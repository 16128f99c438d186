// A number, or a word, that jumps off a fighter: damage flies aside, healing and critical blows rise.
#pragma once

#include "core/BattleTypes.h"
#include "ui/battle/UnitFloat.h"

namespace lantern {

struct DamageText;

class TextDamage : public UnitFloat
{
public:
    // `stack`: how many others began on the same fighter in this frame.
    void Reset(const DamageText& text, int stack);

    void OnCreate() override;

protected:
    bool Move(float time) override;

private:
    Text* m_text = nullptr;
    DamageTextType m_eType = DamageTextType::NONE;
    float m_side = 1;
};

} // namespace lantern
