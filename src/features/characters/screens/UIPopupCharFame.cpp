/*
 * Sells fame levels to the hero found by UIPopupCharView and shows the current step of levels as a
 * list of stat bonuses. UpgradeScreen drives it through the overrides for the price, the level-up,
 * the display and the help. Reset must come first, since it sets the hero that they all read.
 */
#include "features/characters/screens/UIPopupCharFame.h"

#include "core/constants/Growth.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/motion/Tween.h"
#include "features/characters/OwnedCharacter.h"
#include "features/characters/screens/UIPopupCharView.h"
#include "tables/StatNames.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/ModelSlot.h"
#include "ui/shared/TextPopup.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupCharFame);

namespace {

constexpr int Step = GameConstants::FameLevelStep;

// The layout numbers its items from 1, so index 0 gives "Stat/UIPopupCharFameItem (1)".
std::string GetItemPath(int index)
{
    return fmt::format("Stat/UIPopupCharFameItem ({})", index + 1);
}

// A short white flash.
void Flash(Image& image)
{
    image.GetObject().SetActive(true);
    // The fade leaves the alpha at 0, so the colour is set afresh before each flash.
    image.SetColour({});
    Tween::Alpha(image, 0, 0.4f, Ease::InSine);
}

} // namespace

UIPopupCharFame::UIPopupCharFame()
    : UpgradeScreen({.goods = GoodsType::ARENA_GLOBAL_STONE,
                     .notEnough = TextId::NotEnough,
                     .atMaximum = TextId::FameNeedsAscension,
                     .held = "FameStone/Text"})
{
}

void UIPopupCharFame::Reset()
{
    m_hero = &UIPopupCharView::FindHero();
    ShowModel(Find("Item/Char/Char"), m_hero->GetModelName());
    Refresh();
}

std::optional<double> UIPopupCharFame::GetPrice() const
{
    const CharFameState& fame = m_hero->GetFame();
    // No price means that the hero is at the highest level it can reach for now.
    return fame.GetLevel() < fame.GetMaxLevel() ? std::optional(fame.GetLevelUpCost()) : std::nullopt;
}

UpgradeResult UIPopupCharFame::LevelUp()
{
    const UpgradeResult result = m_hero->LevelUpFame();
    // A multiple of Step means that this level completed a step. With a Step of 10, going from 19
    // to 20 flashes and from 18 to 19 doesn't.
    if (result == UpgradeResult::Done && m_hero->GetFame().GetLevel() % Step == 0)
        ShowNextStepEffect();
    return result;
}

void UIPopupCharFame::ShowLevels()
{
    const CharFameState& fame = m_hero->GetFame();
    // With a Step of 10, step index 2 and level 23, 20 levels lie before this step and 3 are lit:
    // the title shows step 3 and "3 / 10".
    const int before = fame.GetStepIndex() * Step; // levels of the previous steps
    const int lit = fame.GetLevel() - before;
    SetText("Item/BgName/TextName", GameUtil::Format(GetText(TextId::FameStep), fame.GetStepIndex() + 1));
    SetText("Item/BgName/TextLevel", fmt::format("{} / {}", lit, Step));
    // The background brightens with progress: alpha 0.2 with nothing lit, 0.41 with 3 levels, 0.9
    // with 10.
    Find<Image>("Item/Bg").SetAlpha(static_cast<float>(lit) * 0.07f + 0.2f);
    for (int index = 0; index < Step; ++index) {
        const StatType stat = CharFameState::GetRowStatType(index);
        // Each row shows the bonus that its stat has at the row's own level, reached or not: after
        // 20 earlier levels, the first row is for level 21.
        SetText(GetItemPath(index) + "/Text",
                fmt::format("{}\n<color=yellow>+{}%</color>", GameUtil::GetBonusStatName(stat),
                            GameUtil::FormatDecimals(fame.GetStatBonus(stat, before + index + 1))));
        Find<Image>(GetItemPath(index) + "/Icon").SetSprite(GetSprite(GameUtil::GetStatIconName(stat)));
        SetShown(GetItemPath(index) + "/Dimmed", index >= lit);
        SetShown(GetItemPath(index) + "/Shine", index < lit);
    }
}

void UIPopupCharFame::ShowNextStepEffect() const
{
    Flash(Find<Image>("Item/BgFade"));
    for (int index = 0; index < Step; ++index)
        Flash(Find<Image>(GetItemPath(index) + "/Fade"));
}

void UIPopupCharFame::OpenHelp()
{
    // The values fill the help text in this order, so a change here must match the text.
    const auto bonus = [this](StatType stat) { return m_hero->GetFame().GetStatBonus(stat); };
    Open<UIPopupCharFameDesc>(GameUtil::Format(GetText(TextId::FameHelp), bonus(StatType::ATTACK),
                                               bonus(StatType::DEFENSE), bonus(StatType::HP),
                                               bonus(StatType::HP_RECOVER), bonus(StatType::DAMAGE_MITIGATION)));
}

} // namespace lantern
