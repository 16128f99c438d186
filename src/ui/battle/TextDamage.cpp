#include "ui/battle/TextDamage.h"

#include "battle/BattleObserver.h"
#include "battle/BattleUnit.h"
#include "battle/ModelInfo.h"
#include "core/GameNumber.h"
#include "engine/motion/Ease.h"
#include "tables/GameText.h"
#include "ui/ScreenClasses.h"

#include <algorithm>

namespace lantern {

LANTERN_SCREEN(TextDamage);

namespace {

struct TextColours
{
    Colour text;
    Colour outline;
};
constexpr EnumArray<DamageTextColor, TextColours> Colours{{
    {{0, 0.87f, 0.87f, 1}, {0, 0.1f, 0.1f, 1}},       // BLUE
    {{1, 0.2f, 0.08f, 1}, {0.28f, 0.08f, 0.1f, 1}},   // RED
    {{0, 0.58f, 1, 1}, {0, 0.1f, 0.1f, 1}},           // RED_PLAYER
    {{1, 0.3f, 0, 1}, {0.28f, 0.08f, 0.1f, 1}},       // ORANGE
    {{0, 0.75f, 1, 1}, {0, 0.1f, 0.1f, 1}},           // ORANGE_PLAYER
    {{1, 0.43f, 0, 1}, {0.1f, 0.1f, 0, 1}},           // YELLOW
    {{0, 1, 1, 1}, {0, 0.1f, 0.1f, 1}},               // YELLOW_PLAYER
    {{0.97f, 0.37f, 0.18f, 1}, {0.47f, 0.02f, 0, 1}}, // RELIC_DUNGEON
}};

// It pops in, moves, and fades.
struct Motion
{
    float startSize;
    float popSeconds;
    float waitSeconds;
    float fadeSeconds;

    constexpr float GetSeconds() const { return popSeconds + waitSeconds + fadeSeconds; }
};
constexpr Motion Rise{1.8f, 0.4f, 0.3f, 0.2f};
constexpr Motion CriticalRise{2.3f, 0.4f, 0.3f, 0.2f};
constexpr Motion Hop{1.8f, 0.05f, 0.4f, 0.4f};
constexpr float Height = 60; // of its movement, in canvas units
constexpr float HopWidth = 120;
constexpr float RiseSeconds = 0.5f;
constexpr float HopSeconds = 0.7f;
constexpr float AddSeconds = 0.3f;
constexpr float AddCriticalSeconds = 0.6f; // they are large, and a party deals many of them

constexpr bool Hops(DamageTextType type)
{
    return type == DamageTextType::ATTACK || type == DamageTextType::DODGE;
}

constexpr const Motion& GetMotion(DamageTextType type)
{
    return Hops(type) ? Hop : type == DamageTextType::CRI ? CriticalRise : Rise;
}

// Above the face, also of large units.
float GetHeight(const BattleUnit& unit)
{
    switch (unit.GetKind()) {
    case UnitKind::CHAR:
        return 2.2f;
    case UnitKind::WORLD_BOSS:
        return 3;
    case UnitKind::TRAINING_BOSS:
        return 4.5f;
    default:
        return 1.2f * unit.GetModel().height * unit.GetScale();
    }
}

// Damage to enemies is large. Damage to the party and healing are small, because there is much of it.
float GetTextScale(const DamageText& text)
{
    const bool bDamage = text.unit.GetSide() == TeamSide::ENEMY && text.color != DamageTextColor::BLUE;
    return bDamage ? 0.8f : 0.65f;
}

} // namespace

void TextDamage::OnCreate()
{
    m_text = &Find<Text>("Text");
}

void TextDamage::Reset(const DamageText& text)
{
    m_textId = text.textId;
    m_amount = text.amount.value_or(0);
    m_eColor = text.color;
    m_eType = text.type;
    m_text->GetObject().SetScale(GetTextScale(text));
    m_side = text.actor && text.actor->GetPosition().x > text.unit.GetPosition().x ? -1.0f : 1.0f;
    UpdateText();
    FollowUnit(text.unit, GetHeight(text.unit), GetMotion(m_eType).GetSeconds());
}

bool TextDamage::Add(const DamageText& text)
{
    const float maxAge = m_eType == DamageTextType::CRI ? AddCriticalSeconds : AddSeconds;
    if (!IsActive() || GetTime() > maxAge || text.textId != m_textId || text.color != m_eColor || text.type != m_eType)
        return false;
    m_amount += text.amount.value_or(0);
    UpdateText();
    return true;
}

void TextDamage::UpdateText()
{
    std::string words = m_textId > 0 ? GetText(m_textId) : "";
    if (m_amount != 0 || words.empty())
        words += (words.empty() ? "" : " ") + GameUtil::FormatBigNumber(m_amount);
    if (m_eType == DamageTextType::CRI)
        words = "<size=32>Critical!</size>\n" + words;
    else if (m_eType == DamageTextType::DODGE)
        words = "<size=32>MISS!</size>\n" + words;
    m_text->SetText(words);
    SetSize(m_text->GetTextSize() * m_text->GetObject().GetScale().x);

    const TextColours& colours = Colours[m_eColor];
    m_text->SetColour(colours.text);
    Text::Look look = m_text->GetLook();
    if (look.style.outlineColour == colours.outline)
        return;
    look.style.outlineColour = colours.outline;
    m_text->SetLook(look);
}

FloatingText::Animation TextDamage::GetAnimation(float time) const
{
    const Motion& motion = GetMotion(m_eType);
    const float moved = time - motion.popSeconds;
    const Vec2 hop{m_side * HopWidth * EaseAt(Ease::OutSine, moved / HopSeconds),
                   Height * EaseAt(Ease::Flash, moved / HopSeconds)};
    const Vec2 rise{0, Height * EaseAt(Ease::OutCubic, moved / RiseSeconds)};
    return {.offset = Hops(m_eType) ? hop : rise,
            .scale = motion.startSize * (1 - 0.5f * EaseAt(Ease::OutBounce, time / motion.popSeconds)),
            .opacity = 1 - EaseAt(Ease::InSine, (moved - motion.waitSeconds) / motion.fadeSeconds)};
}

} // namespace lantern
