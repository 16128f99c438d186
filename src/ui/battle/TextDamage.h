// A number, or a word, that jumps off a fighter: damage flies aside, healing and critical blows rise. Blows that fall
// together make one number.
#pragma once

#include "core/BattleTypes.h"
#include "ui/battle/FloatingText.h"

namespace lantern {

struct DamageText;

class TextDamage : public FloatingText
{
public:
    void Reset(const DamageText& text);
    // Adds a blow of the same kind, while the text is new. False: it takes a text of its own.
    bool Join(const DamageText& text);

    void OnCreate() override;

protected:
    Moment FindMoment(float time) const override;

private:
    void Write();

    Text* m_text = nullptr;
    int m_textId = 0;
    double m_amount = 0;
    DamageTextColor m_eColor = DamageTextColor::RED;
    DamageTextType m_eType = DamageTextType::NONE;
    float m_side = 1;
};

} // namespace lantern
