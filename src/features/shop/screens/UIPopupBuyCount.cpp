#include "features/shop/screens/UIPopupBuyCount.h"

#include "core/GameNumber.h"
#include "core/GameOptions.h"
#include "core/GoodsInfo.h"
#include "features/shop/screens/UIPopupShopTicketItem.h"
#include "tables/ShopRows.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/IconLabel.h"
#include "ui/shared/RepeatButton.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/SoundService.h"
#include "ui/SpriteAtlasCache.h"

#include <algorithm>

namespace lantern {

LANTERN_SCREEN(UIPopupBuyCount);

void UIPopupBuyCount::OnCreate()
{
    for (const char* name : {"Mid/BtnDown10", "Mid/BtnDown", "Mid/BtnUp", "Mid/BtnUp10"}) {
        SceneObject& button = Find(name);
        const int step = button.GetOrAddComponent<Button>().GetNumber();
        button.GetOrAddComponent<RepeatButton>().SetStep({.delay = 0.2}, [this, step] {
            SetCount(m_nCount + step);
            SoundService::Instance().PlaySound(SoundId::UI_BUTTON_OK);
        });
    }
    Bind("Mid/BtnMin", &UIPopupBuyCount::OnClickMin);
    Bind("Mid/BtnMax", &UIPopupBuyCount::OnClickMax);
    Bind("btnCheck", &UIPopupBuyCount::OnClickCheck);
    Bind("BtnOk", &UIPopupBuyCount::OnClickOk);
}

void UIPopupBuyCount::Reset(const ShopProductRow& product, GoodsType currency, std::int64_t maxCount)
{
    // Random legendary heroes and pets are bought one at a time.
    const GoodsType goods = product.GetRewards().front().GetGoodsType();
    const bool bMyth = goods == GoodsType::CHAR_MYTH || goods == GoodsType::PET_MYTH;
    m_product = &product;
    m_nCountMax = bMyth ? 1 : maxCount;
    Find<Image>("BtnOk/Icon").SetSprite(GetSprite(GameUtil::GetGoodsIconName(currency)));
    SetCount(1);
}

void UIPopupBuyCount::SetCount(std::int64_t count)
{
    m_nCount = std::clamp<std::int64_t>(count, 1, std::max<std::int64_t>(m_nCountMax, 1));
    Refresh();
}

void UIPopupBuyCount::Refresh()
{
    RewardEntry reward = m_product->GetRewards().front();
    reward.SetMaxCount(reward.GetMaxCount() * m_nCount);
    Find("Mid/Item").GetOrAddComponent<UIGoodsItem>().Reset(reward);
    SetText("Mid/Text/Text",
            fmt::format("{}/{}", GameUtil::FormatThousands(m_nCount), GameUtil::FormatThousands(m_nCountMax)));
    SetText("BtnOk/Text", GameUtil::FormatThousands(m_product->GetBuyPrice() * m_nCount));
    CentreIconLabel(Find("BtnOk"));
    SetShown("btnCheck/Check", GameOptions::Instance().GetBuyCountOption());
}

void UIPopupBuyCount::OnClickCheck()
{
    GameOptions& options = GameOptions::Instance();
    options.SetBuyCountOption(!options.GetBuyCountOption());
    Refresh();
}

void UIPopupBuyCount::OnClickOk()
{
    UIPopupShopTicketItem::BuyCountAsync(*m_product, m_nCount);
    OnClickEsc();
}

} // namespace lantern
