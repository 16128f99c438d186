/*
 * Looks up whether the monthly product is running, which makes GetBoostLimit return 20000 instead
 * of 10000.
 */
#include "features/events/HotTimeState.h"

#include "core/constants/Events.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerData.h"

namespace lantern {

bool HotTimeState::IsBoostOwned() const
{
    return Player().ShopPurchases().IsRunning(GameConstants::ProductIdMonthHotTime);
}

} // namespace lantern
