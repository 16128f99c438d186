#include "ui/shared/RateRow.h"

#include "core/GameNumber.h"
#include "core/GoodsInfo.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/SpriteAtlasCache.h"

#include <fmt/format.h>

namespace lantern {

void ShowRate(const View& row, const RateInfo& info)
{
    row.Find<Image>("Item/Bg").SetSprite(GetRarityFrame(info.rarity));
    row.Find<Image>("Item/Icon").SetSprite(GetSprite(GameUtil::GetGoodsIconName(info.goods)));
    row.SetText("TextName", GetText(info.nameTextId));
    row.SetText("TextValue", info.amount);
    row.SetText("TextRate", GameUtil::FormatDecimals(info.rate) + "%");
}

} // namespace lantern
