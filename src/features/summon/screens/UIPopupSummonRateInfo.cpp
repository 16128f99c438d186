#include "features/summon/screens/UIPopupSummonRateInfo.h"

#include "core/constants/Chance.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIPopupSummonRateInfo);

void UIPopupSummonRateInfo::OnCreate()
{
    Bind("Title/btnLeft", &UIPopupSummonRateInfo::StepLevel, -1);
    Bind("Title/btnRight", &UIPopupSummonRateInfo::StepLevel, 1);
}

void UIPopupSummonRateInfo::Reset(int level)
{
    m_level = level;
    SetText("Title/TextName", fmt::format("{} {}", GetText(TextId::SummonLevel), level));
    const std::vector<float>& rates = Tables().GetSummonRate(level).GetRates();
    for (size_t rarity = 0; rarity < rates.size(); ++rarity)
        SetText(fmt::format("GridInfo/item ({})/TextValue", rarity + 1), GameUtil::FormatDecimals(rates[rarity]) + "%");
    SetShown("Title/btnLeft", level > 1);
    SetShown("Title/btnRight", level < GameConstants::SummonLevelMax);
}

void UIPopupSummonRateInfo::StepLevel(int step)
{
    if (const int level = m_level + step; level >= 1 && level <= GameConstants::SummonLevelMax)
        Reset(level);
}

} // namespace lantern
