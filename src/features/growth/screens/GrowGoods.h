// What pays for growth, as players see it. NONE stands for the points that their own levels give.
#pragma once

#include "core/GoodsTypes.h"

#include <string>
#include <string_view>

namespace lantern {

double GetGrowGoods(GoodsType goods); // that the player holds
std::string_view GetGrowGoodsIcon(GoodsType goods);
std::string FormatGrowGoods(GoodsType goods, double amount);

} // namespace lantern
