#include "features/events/screens/UIPopupHotTime.h"

#include "core/constants/Events.h"
#include "core/GameDate.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/events/HotTimeState.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerData.h"
#include "tables/GameText.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIPopupHotTime);

void UIPopupHotTime::Refresh()
{
    constexpr int Factor = 2;
    const HotTimeState& hotTime = Player().HotTime();
    const std::string limit = GameUtil::FormatThousands(hotTime.GetBoostLimit());
    const auto endDate = static_cast<int>(Player().ShopPurchases().GetBuyCount(GameConstants::ProductIdMonthHotTime));
    SetText("TextDesc", hotTime.IsBoostOwned() ? GameUtil::Format(GetText(TextId::LanternHourOwnedInfo), limit,
                                                                  GameUtil::GetDaysUntilDateKey(endDate))
                                               : GameUtil::Format(GetText(TextId::LanternHourInfo), limit));
    SetText("Grid/Item1/Text", GameUtil::Format(GetText(TextId::GoldMultiplier), Factor));
    SetText("Grid/Item2/Text", GameUtil::Format(GetText(TextId::ExpMultiplier), Factor));
    ResetBar();
}

void UIPopupHotTime::ResetBar()
{
    const double limit = Player().HotTime().GetBoostLimit();
    m_shownKills = Player().HotTime().GetMonsterKill();
    SetText("Bar/Text", fmt::format("{:.0f}/{:.0f}", limit - m_shownKills, limit));
    Find<Image>("Bar/ImgGauge").SetFill(static_cast<float>(1 - m_shownKills / limit));
}

void UIPopupHotTime::OnUpdate()
{
    if (m_shownKills != Player().HotTime().GetMonsterKill())
        ResetBar();
}

} // namespace lantern
