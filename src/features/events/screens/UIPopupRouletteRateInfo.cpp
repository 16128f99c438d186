#include "features/events/screens/UIPopupRouletteRateInfo.h"

#include "core/GameNumber.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/RateRow.h"

namespace lantern {

LANTERN_SCREEN(UIPopupRouletteRateInfo);

void UIPopupRouletteRateInfo::OnCreate()
{
    m_rows.Create(*this, "Scroll View/Viewport/Content/UIPopupRouletteRateInfoItem", {.pitch = 150, .margin = 10});
}

void UIPopupRouletteRateInfo::Reset()
{
    m_rows.Fill(Tables().GetRouletteSlots(), [](const View& line, const RouletteSlotRow& slot) {
        const RewardEntry& reward = slot.GetRewards().front();
        ShowRate(line, {.goods = reward.GetGoodsType(),
                        .rarity = slot.GetRarity(),
                        .nameTextId = slot.GetId(),
                        .amount = GameUtil::FormatThousands(reward.GetMaxCount()),
                        .rate = slot.GetRate()});
    });
}

} // namespace lantern
