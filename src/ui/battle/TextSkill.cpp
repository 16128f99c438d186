#include "ui/battle/TextSkill.h"

#include "battle/BattleUnit.h"
#include "core/constants/Colours.h"
#include "engine/motion/Ease.h"
#include "tables/GameText.h"
#include "ui/ScreenClasses.h"
#include "ui/SpriteAtlasCache.h"

#include <algorithm>
#include <fmt/format.h>

namespace lantern {

LANTERN_SCREEN(TextSkill);

namespace {

constexpr float PopSeconds = 0.15f;
constexpr float WaitSeconds = 0.2f;
constexpr float FadeSeconds = 0.4f;
constexpr float RiseSeconds = 0.8f;
constexpr float Height = 20;

// By skill ids: damage, support, debuffs. Skills of monsters look like the first.
struct SkillLook
{
    int first;
    std::string_view frame;
    Colour colour;
};
constexpr SkillLook Looks[] = {{21001, "CharSkillBg1", GameUtil::ColorRed},
                               {22001, "CharSkillBg2", GameUtil::ColorGreen},
                               {23001, "CharSkillBg3", GameUtil::ColorBlue}};
constexpr int SkillsPerKind = 45;

const SkillLook& FindLook(int skillId)
{
    const auto* look = std::ranges::find_if(Looks, [skillId](const SkillLook& look) {
        return skillId >= look.first && skillId < look.first + SkillsPerKind;
    });
    return look != std::end(Looks) ? *look : Looks[0];
}

} // namespace

void TextSkill::Reset(const BattleUnit& unit, int skillId)
{
    const SkillLook& look = FindLook(skillId);
    Find<Image>("Edge").SetSprite(GetSprite(look.frame));
    Find<Image>("IconMask").SetColour(look.colour);
    Find<Image>("IconMask/Icon").SetSprite(GetSprite(fmt::format("SkillIcon_{}", skillId)));
    SetText("Text", GetText(skillId));
    const bool bWorldBoss = unit.GetKind() == UnitKind::WORLD_BOSS;
    m_scale = bWorldBoss ? 3.0f : 2.0f;
    SetSize(Find("Edge").GetSize());
    FollowUnit(unit, bWorldBoss ? 3.5f : 2.7f, PopSeconds + WaitSeconds + FadeSeconds);
}

FloatingText::Animation TextSkill::GetAnimation(float time) const
{
    return {.offset = {0, Height * EaseAt(Ease::OutCubic, (time - PopSeconds) / RiseSeconds)},
            .scale = m_scale * (1 - 0.5f * EaseAt(Ease::OutBounce, time / PopSeconds)),
            .opacity = 1 - std::clamp((time - PopSeconds - WaitSeconds) / FadeSeconds, 0.0f, 1.0f)};
}

} // namespace lantern
