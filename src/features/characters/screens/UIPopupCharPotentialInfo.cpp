/*
 * Shows the chance of each potential grade, then one row for each stat that potential can raise,
 * with its bonus for each grade. Both parts come straight from constants and tables, so no hero is
 * needed.
 */
#include "features/characters/screens/UIPopupCharPotentialInfo.h"

#include "core/constants/Growth.h"
#include "core/GameNumber.h"
#include "tables/StatNames.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIPopupCharPotentialInfo);

void UIPopupCharPotentialInfoItem::Reset(const PotentialRow& row) const
{
    SetText("TextName", GameUtil::GetBonusStatName(static_cast<StatType>(ToInt(row.GetStatType()))));
    // The counter rises before it is used, so the first value goes to "Text (1)". The layout needs
    // one text for each grade.
    for (int grade = 0; const float value : row.GetValues())
        SetText(fmt::format("Text ({})", ++grade), GameUtil::FormatDecimals(value) + "%");
}

void UIPopupCharPotentialInfo::OnCreate()
{
    m_rows.Create(*this, "Scroll View/Viewport/Content/UIPopupCharPotentialInfoItem", {.pitch = 110, .margin = 10});
}

void UIPopupCharPotentialInfo::Reset()
{
    for (int grade = 0; const float rate : GameConstants::PotentialGradeRates)
        SetText(fmt::format("Info/Rate/Text ({})", ++grade), GameUtil::FormatDecimals(rate) + "%");
    std::vector<const PotentialRow*> rows;
    // NONE stands for a slot without an option, so it has no bonuses to list.
    for (const PotentialRow& row : Tables().GetPotentialRows())
        if (row.GetStatType() != PotentialType::NONE)
            rows.push_back(&row);
    m_rows.Fill(rows, [](UIPopupCharPotentialInfoItem& item, const PotentialRow* row) { item.Reset(*row); });
}

} // namespace lantern
