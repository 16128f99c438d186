#include "features/events/HotTimeState.h"

#include "core/GameConstants.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerData.h"

namespace lantern {

bool HotTimeState::IsBoostOwned() const
{
    return Player().ShopPurchases().GetBuyCount(GameConstants::ProductIdMonthHotTime) > 0;
}

} // namespace lantern
