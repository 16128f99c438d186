// Floating combat text: damage, healing, or a word such as "MISS!". Normal hits and misses hop to the side, all others
// rise. Hits in quick succession are added up.
#pragma once

#include "core/BattleTypes.h"
#include "ui/battle/FloatingText.h"

namespace lantern {

struct DamageText;

class TextDamage : public FloatingText
{
public:
    void Reset(const DamageText& text);
    // Adds a hit of the same kind. False if the text is too old or of another kind.
    bool Add(const DamageText& text);

    void OnCreate() override;

protected:
    Animation GetAnimation(float time) const override;

private:
    void UpdateText();

    Text* m_text = nullptr;
    int m_textId = 0;
    double m_amount = 0;
    DamageTextColor m_eColor = DamageTextColor::RED;
    DamageTextType m_eType = DamageTextType::NONE;
    float m_side = 1;
};

} // namespace lantern
