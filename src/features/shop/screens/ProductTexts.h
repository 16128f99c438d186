// Purchase limit and badges of a product, as all its cards in the shop show them.
#pragma once

#include "ui/View.h"

#include <string>

namespace lantern {

class ShopProductRow;

std::string FormatPurchaseLimit(const ShopProductRow& product); // "This week 1 / 3"; empty for one without a limit
// Badges: the extra value in per cent, and the mileage that comes with the product.
void ShowBadges(const View& card, const ShopProductRow& product);

} // namespace lantern
