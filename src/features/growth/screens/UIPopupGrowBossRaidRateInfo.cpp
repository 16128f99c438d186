#include "features/growth/screens/UIPopupGrowBossRaidRateInfo.h"

#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/ui/ScrollView.h"
#include "features/growth/BossRaidDiceRoll.h"
#include "tables/GameText.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIPopupGrowBossRaidRateInfo);

namespace {

constexpr float RowHeight = 520;
constexpr float Margin = 10;

// Of five dice, by BossRaidCombo.
constexpr std::array<double, 8> Chances{{6.17, 46.30, 23.15, 15.43, 3.09, 3.86, 1.93, 0.08}}; // per cent

} // namespace

void UIPopupGrowBossRaidRateInfo::Reset() const
{
    for (int number = 0; const double chance : Chances) {
        const double stat = BossRaidDiceRoll::GetComboStat(static_cast<BossRaidCombo>(number));
        const std::string row = fmt::format("Scroll View/Viewport/Content/Item ({})", number + 1);
        SetText(row + "/BgName/TextName",
                fmt::format("{} <color=green>{}%</color>", GetText(ToInt(TextId::DiceNoMatch) + number),
                            GameUtil::FormatDecimals(chance, 2)));
        SetText(row + "/BgName/TextValue", GameUtil::Format(GetText(TextId::RaidStatBonus), stat));
        ++number;
    }
    auto& list = Find<ScrollView>("Scroll View");
    list.SetContentLength(static_cast<float>(Chances.size()) * RowHeight + Margin);
    list.ScrollTo(0, 0.05f);
}

} // namespace lantern
