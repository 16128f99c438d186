// Which screens sell the products of a shelf.
#pragma once

#include "core/GoodsTypes.h"

namespace lantern {

class PlayerHost;

// Something of this shelf has been bought: those that are open show it.
void RefreshShopScreens(PlayerHost& host, ShopType shelf);

} // namespace lantern
