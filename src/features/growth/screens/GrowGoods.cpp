#include "features/growth/screens/GrowGoods.h"

#include "core/constants/Assets.h"
#include "core/GameNumber.h"
#include "core/GoodsInfo.h"
#include "features/growth/GrowStatData.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "ui/shared/CostText.h"

#include <cmath>

namespace lantern {

double GetGrowGoods(GoodsType goods)
{
    return goods == GoodsType::NONE ? static_cast<double>(Player().GrowStats().GetLevelPointRemain())
                                    : Player().Profile().GetGoods(goods);
}

std::string_view GetGrowGoodsIcon(GoodsType goods)
{
    return goods == GoodsType::NONE ? GameConstants::IconStatGrow : GameUtil::GetGoodsIconName(goods);
}

std::string FormatGrowGoods(GoodsType goods, double amount)
{
    if (goods == GoodsType::GOLD || goods == GoodsType::EXP_FIGURE)
        return GameUtil::FormatBigNumber(amount);
    return GameUtil::FormatThousands(static_cast<std::int64_t>(std::llround(amount)));
}

std::string FormatGrowPrice(GoodsType goods, double price)
{
    return goods == GoodsType::GOLD ? FormatPrice({.held = GetGrowGoods(goods), .needed = price})
                                    : FormatGrowGoods(goods, price);
}

} // namespace lantern
