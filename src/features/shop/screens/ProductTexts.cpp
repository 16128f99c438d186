#include "features/shop/screens/ProductTexts.h"

#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerData.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"

#include <fmt/format.h>

namespace lantern {

std::string FormatPurchaseLimit(const ShopProductRow& product)
{
    if (product.GetLimitType() == ShopLimitType::NONE)
        return "";
    const int period = ToInt(TextId::LimitInTotal) + ToInt(product.GetLimitType()) - ToInt(ShopLimitType::ACCOUNT);
    return fmt::format("{} {} / {}", GetText(period), Player().ShopPurchases().GetBuyCount(product.GetId()),
                       product.GetLimitCount());
}

void ShowBadges(const View& card, const ShopProductRow& product)
{
    card.SetShown("Value", product.GetExtraValue() > 0);
    card.SetText("Value/TextValue", fmt::format("{}%", product.GetExtraValue()));
    card.SetShown("Mileage", product.GetMileage() > 0);
    card.SetText("Mileage/Text", "x" + GameUtil::FormatThousands(product.GetMileage()));
}

} // namespace lantern
