#include "features/growth/screens/UIPopupGrowStatItem.h"

#include "core/constants/Growth.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/motion/Tween.h"
#include "features/growth/GrowStatData.h"
#include "features/growth/screens/GrowGoods.h"
#include "player/PlayerData.h"
#include "tables/GameText.h"
#include "tables/StatNames.h"
#include "tables/TableManager.h"
#include "ui/shared/IconLabel.h"
#include "ui/shared/RewardAnimations.h"
#include "ui/SpriteAtlasCache.h"

#include <fmt/format.h>

namespace lantern {

namespace {

constexpr RepeatButton::Timing HoldTiming{.delay = 0.2};

// Levels on the tab LEVEL are counted from 0 in each tier.
std::int64_t GetShownLevel(const GrowStatData& growth, GrowStatType stat)
{
    const std::int64_t level = growth.GetStatLevel(stat);
    if (GrowStatData::GetGrowTab(stat) != GrowTabType::LEVEL)
        return level;
    return growth.IsFinished(stat) ? GameConstants::LevelStatCapStep : level % GameConstants::LevelStatCapStep;
}

} // namespace

void UIPopupGrowStatItem::OnCreate()
{
    m_button = &Find("LevelUp").AddComponent<RepeatButton>();
    m_button->SetStep(HoldTiming, [this] { m_levelUp(); });
    m_flash = &Find("Item/Ef").AddComponent<LevelUpFlash>();
}

void UIPopupGrowStatItem::Reset(GrowStatType stat, std::function<void()> levelUp)
{
    m_eStat = stat;
    m_levelUp = std::move(levelUp);
    const GrowStatRow& row = GetGrowStatRow(stat);
    Find<Image>("Item/Icon").SetSprite(GetSprite(GameUtil::GetGrowStatIconName(stat)));
    SetText("Desc/Name", GetText(row.nameText));
    SetShown("Desc/LevelMax", row.levelMax != GrowStatRow::NoMaximum);
    SetText("Desc/LevelMax", fmt::format("MaxLv.{}", row.levelMax));
    Find<Image>("LevelUp/Icon").SetSprite(GetSprite(GetGrowGoodsIcon(GetGrowTabRow(row.tab).goods)));
    Refresh();
}

void UIPopupGrowStatItem::Refresh() const
{
    const GrowStatData& growth = Player().GrowStats();
    const bool bFinished = growth.IsFinished(m_eStat);
    const bool bOpen = growth.IsOpen(m_eStat);
    SetText("Desc/Value", fmt::format("+{}%", GameUtil::FormatDecimals(growth.GetStatBonus(m_eStat))));
    ShowNext(growth.GetNextBonus(m_eStat));
    SetShown("Next", !bFinished && bOpen);
    SetText("Desc/Level", fmt::format("Lv.{}", GetShownLevel(growth, m_eStat)));
    const GoodsType goods = GetGrowTabRow(GrowStatData::GetGrowTab(m_eStat)).goods;
    SetText("LevelUp/Text", FormatGrowPrice(goods, growth.GetLevelUpCost(m_eStat)));
    CentreIconLabel(Find("LevelUp"));
    SetShown("LevelUp/Dimmed", !growth.CanLevelUp(m_eStat));
    SetShown("Dimmed", bFinished || !bOpen);
    SetText("Dimmed/Text", GetText(bFinished ? TextId::StatAtMaximum : TextId::FillOtherStatsFirst));
}

void UIPopupGrowStatItem::ShowLevelUpEf() const
{
    constexpr float Seconds = 0.3f;
    m_flash->Show();
    Pop(Find("Desc/Value"));
    Pop(Find("Desc/Level"));
    Find("Next").SetOpacity(0); // fades in after the new value
    Tween::Fade(Find("Next"), 1, Seconds, Ease::InSine);
}

void UIPopupGrowStatItem::ShowPointIndexEf() const
{
    constexpr float Seconds = 0.2f;
    auto& fade = Find<Image>("Fade");
    fade.GetObject().SetActive(true);
    Tween::Value(fade.GetObject(), Seconds, 0, Seconds, Ease::Linear, [&fade](float rest) { fade.SetAlpha(rest * 8); });
}

// Places the bonus after the next upgrade right behind the current one.
void UIPopupGrowStatItem::ShowNext(double bonus) const
{
    constexpr float Gap = 14;
    const Text& value = Find<Text>("Desc/Value");
    SceneObject& next = Find("Next");
    SetText("Next", fmt::format("▶ +{}%", GameUtil::FormatDecimals(bonus)));
    next.SetX(value.GetObject().GetPosition().x + value.GetObject().GetBox().corner.x + value.GetTextSize().x + Gap);
}

} // namespace lantern
