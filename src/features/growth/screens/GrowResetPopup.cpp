#include "features/growth/screens/GrowResetPopup.h"

#include "core/constants/Growth.h"
#include "core/GameNumber.h"
#include "features/growth/GrowStatData.h"
#include "features/growth/screens/GrowGoods.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "tables/GameText.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIPopupGrowWorldBossReset);
LANTERN_SCREEN(UIPopupGrowTotemReset);
LANTERN_SCREEN(UIPopupGrowEmblemReset);

void GrowResetPopup::Reset() const
{
    constexpr int Price = GameConstants::ResetCostCrystal;
    const GoodsType goods = GetGrowTabRow(m_eTab).goods;
    SetText("Message", GameUtil::Format(GetText(m_question), GameUtil::FormatThousands(Price)));
    Show(FormatGrowGoods(goods, Player().Profile().GetUsedGoods(goods)), Price);
}

UpgradeResult GrowResetPopup::DoReset()
{
    return Player().GrowStats().ResetTab(m_eTab);
}

} // namespace lantern
