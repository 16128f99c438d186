// Refreshes the screens that show products after a purchase.
#pragma once

#include "core/ShopTypes.h"

namespace lantern {

class PlayerHost;

// Refreshes the open screens that sell or show products of this category.
void RefreshShopScreens(PlayerHost& host, ShopType category);

} // namespace lantern
