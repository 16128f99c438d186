// Currencies that pay for growth. NONE stands for the points from the player's level.
#pragma once

#include "core/GoodsTypes.h"

#include <string>
#include <string_view>

namespace lantern {

double GetGrowGoods(GoodsType goods); // amount that the player has
std::string_view GetGrowGoodsIcon(GoodsType goods);
std::string FormatGrowGoods(GoodsType goods, double amount);
std::string FormatGrowPrice(GoodsType goods, double price);

} // namespace lantern
