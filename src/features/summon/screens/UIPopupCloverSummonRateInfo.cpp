#include "features/summon/screens/UIPopupCloverSummonRateInfo.h"

#include "core/GameNumber.h"
#include "core/TextId.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/RateRow.h"

namespace lantern {

LANTERN_SCREEN(UIPopupCloverSummonRateInfo);

namespace {

constexpr int StageGold = 96002; // depends on the player's stage

std::string GetAmount(const CloverRow& row)
{
    if (row.GetId() == StageGold)
        return GetText(TextId::VariesByStage);
    const RewardEntry& reward = row.GetRewards().front();
    const std::string most = GameUtil::FormatThousands(reward.GetMaxCount());
    return reward.GetMinCount() == reward.GetMaxCount()
               ? most
               : fmt::format("{}-{}", GameUtil::FormatThousands(reward.GetMinCount()), most);
}

} // namespace

void UIPopupCloverSummonRateInfo::OnCreate()
{
    m_rows.Create(*this, "Scroll View/Viewport/Content/UIPopupCloverSummonRateInfoItem", {.pitch = 150, .margin = 10});
}

void UIPopupCloverSummonRateInfo::Reset()
{
    m_rows.Fill(Tables().GetCloverRows(), [](const View& line, const CloverRow& row) {
        ShowRate(line, {.goods = row.GetRewards().front().GetGoodsType(),
                        .rarity = row.GetRarity(),
                        .nameTextId = row.GetId(),
                        .amount = GetAmount(row),
                        .rate = row.GetRate()});
    });
}

} // namespace lantern
