/*
 * Shows how many boosted kills are left today as text and as a gauge, along with the two
 * multipliers. It only reads player state, so each Refresh rebuilds the whole screen from it.
 */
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
    const double limit = hotTime.GetBoostLimit();
    const std::string kills = GameUtil::FormatThousands(limit);
    // For this product the purchase count holds a date key, not a number of purchases. It is used
    // below to show the remaining days to owners of the boost.
    const auto endDate = static_cast<int>(Player().ShopPurchases().GetBuyCount(GameConstants::ProductIdMonthHotTime));
    SetText("TextDesc", hotTime.IsBoostOwned() ? GameUtil::Format(GetText(TextId::LanternHourOwnedInfo), kills,
                                                                  GameUtil::GetDaysUntilDateKey(endDate))
                                               : GameUtil::Format(GetText(TextId::LanternHourInfo), kills));
    SetText("Grid/Item1/Text", GameUtil::Format(GetText(TextId::GoldMultiplier), Factor));
    SetText("Grid/Item2/Text", GameUtil::Format(GetText(TextId::ExpMultiplier), Factor));
    // The gauge runs down: with a limit of 1000 and 250 kills it shows 750/1000 and is filled to
    // 0.75.
    const double left = limit - hotTime.GetMonsterKill();
    SetText("Bar/Text", fmt::format("{:.0f}/{:.0f}", left, limit));
    Find<Image>("Bar/ImgGauge").SetFill(static_cast<float>(left / limit));
}

} // namespace lantern
