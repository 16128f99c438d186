#include "features/summon/screens/UIPopupClover.h"

#include "core/GameNumber.h"
#include "features/summon/CloverState.h"
#include "features/summon/screens/CloverButtons.h"
#include "features/summon/screens/UIPopupCloverSummonRateInfo.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupClover);

void UIPopupClover::OnCreate()
{
    m_tabs.Create(*this, 2, {.button = "TabMain/Tab{}"}, [this](int) { ShowPage(ListScroll::ToStart); });
    m_products.Create(*this, "CloverRoot/Scroll View/Viewport/Content/UIPopupShopTicketItem",
                      {.columns = 3, .pitch = 480, .margin = 100, .scrollTime = 0});
    m_buttons = &Find("SummonRoot/Bottom").AddComponent<CloverButtons>();
    m_buttons->SetHandlers([] { DrawCloversByAdvert().Forget(); }, [](int count) { DrawClovers(count).Forget(); });
    Find<Button>("SummonRoot/MidInfo/btnRate").SetOnClick([] { Open<UIPopupCloverSummonRateInfo>(); });
}

void UIPopupClover::ShowPage(ListScroll scroll)
{
    const bool bShop = m_tabs.GetSelected() == 1;
    m_tabs.SetNoti(0, Player().Clover().HasCount());
    SetShown("SummonRoot", !bShop);
    SetShown("CloverRoot", bShop);
    const PlayerProfile& profile = Player().Profile();
    if (!bShop) {
        SetText("SummonRoot/MidInfo/Goods/Text", GameUtil::FormatThousands(profile.GetGoods(GoodsType::CLOVER_DROP)));
        return m_buttons->Refresh();
    }
    SetText("CloverRoot/Clover/Text", GameUtil::FormatThousands(profile.GetGoods(GoodsType::CLOVER_TICKET)));
    m_products.Fill(
        Tables().GetShopProducts(ShopType::CLOVER),
        [](UIPopupShopTicketItem& item, const ShopProductRow& product) { item.Reset(product); }, scroll);
}

} // namespace lantern
