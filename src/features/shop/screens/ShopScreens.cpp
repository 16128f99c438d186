#include "features/shop/screens/ShopScreens.h"

#include "player/PlayerHost.h"

#include <map>
#include <vector>

namespace lantern {

namespace {

using enum PopupId;

const std::vector<PopupId>& FindScreens(ShopType category)
{
    static const std::vector<PopupId> none;
    static const std::vector<PopupId> shop{UIPopupShop};
    static const std::map<ShopType, std::vector<PopupId>> screens{
        {ShopType::PACKAGE, shop},
        {ShopType::CRYSTAL, shop},
        {ShopType::MILEAGE, shop},
        {ShopType::MONTH, shop},
        {ShopType::GOODS, shop},
        {ShopType::GROW, shop},
        {ShopType::SPECIAL_SHOP, {UIPopupShopSpecial}},
        {ShopType::PASS,
         {UIPopupPass, UIPopupDice, UIPopupRoulette, UIPopupSevenDay, UIPopupAttend, UIPopupRepeatEvent,
          UIPopupEventDungeon}},
        {ShopType::CLOVER, {UIPopupClover}},
        {ShopType::GOLDEN_KEY, {UIPopupDungeon}},
        {ShopType::DAILY_DUNGEON_COIN, {UIPopupDungeon}},
        {ShopType::DICE_POINT, {UIPopupDice}},
        {ShopType::ROULETTE, {UIPopupRoulette}},
        {ShopType::REPEAT_EVENT, {UIPopupRepeatEvent}},
        {ShopType::GUILD_COIN, {UIPopupGuild}},
    };
    const auto found = screens.find(category);
    return found != screens.end() ? found->second : none;
}

} // namespace

void RefreshShopScreens(PlayerHost& host, ShopType category)
{
    for (const PopupId screen : FindScreens(category))
        host.RefreshScreen(screen);
    host.RefreshDots();
}

} // namespace lantern
