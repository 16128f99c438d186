// Enumerations of the shop: products, payment, passes and buffs for adverts.
#pragma once

#include "core/Enumeration.h"

namespace lantern {

// Categories of the shop.
LANTERN_ENUM(ShopType, NONE, PACKAGE, CRYSTAL, MILEAGE, PASS, MONTH, CLOVER, GOLDEN_KEY, GOODS, DICE_POINT, DUMMY,
             ROULETTE, GUILD_COIN, GROW, REPEAT_EVENT, SPECIAL_SHOP, DAILY_DUNGEON_COIN, MAX);

// Payment for a product. AD: by watching an advert.
LANTERN_ENUM(ShopBuyType, NONE = -1, FREE, CASH, GOLD, CRYSTAL, MILEAGE, AD, CLOVER, GOLDEN_KEY, DICE_POINT, GUILD_COIN,
             REPEAT_EVENT, DAILY_DUNGEON_COIN, MAX);

// Period of a purchase limit. MONTH_PACK lasts thirty days from the purchase.
LANTERN_ENUM(ShopLimitType, NONE, ACCOUNT, DAY, WEEKLY, MONTH, MONTH_PACK, MAX);

// Temporary buffs for watching an advert.
LANTERN_ENUM(AdBuffType, NONE = -1, ATK, HP, GOLD, EXP, MAX);

// The number is the id of the shop product that unlocks the paid rewards of the pass.
LANTERN_ENUM(PassType, NONE, LEVEL1 = 50301, LEVEL2, LEVEL3, LEVEL4, LEVEL5, LEVEL6, LEVEL7, LEVEL8, LEVEL9, LEVEL10,
             STAGE1, STAGE2, STAGE3, STAGE4, STAGE5, STAGE6, STAGE7, STAGE8, STAGE9, STAGE10, DICE = 50331, ROULETTE,
             SEVENDAY, ATTEND, REPEAT_EVENT, EVENT_DUNGEON01 = 50351, EVENT_DUNGEON02, EVENT_DUNGEON03, EVENT_DUNGEON04,
             EVENT_DUNGEON05, EVENT_DUNGEON06, EVENT_DUNGEON07, EVENT_DUNGEON08, EVENT_DUNGEON09);

} // namespace lantern
