// What all cards of the shop say alike about a product.
#pragma once

#include "ui/View.h"

#include <string>

namespace lantern {

class ShopProductRow;

std::string WriteLimit(const ShopProductRow& product); // "This week 1 / 3"; empty for one without a limit
// Its badges: how many per cent it is worth more than its price, and the mileage that comes with it.
void ShowBadges(const View& card, const ShopProductRow& product);

} // namespace lantern
