#include "features/summon/screens/UIPopupSummonPickUpItem.h"

#include "features/summon/screens/SummonUtil.h"
#include "tables/TableManager.h"
#include "ui/shared/ClaimFlow.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/UIManager.h"

namespace lantern {

void UIPopupSummonPickUpItem::OnCreate()
{
    Bind("UIGoodsItem", &UIPopupSummonPickUpItem::OnClickItem);
}

void UIPopupSummonPickUpItem::Reset(const SummonPickUpRow& banner, int index)
{
    m_banner = &banner;
    m_nIndex = index;
    const SummonPickUpChoice& step = banner.GetChoices().at(static_cast<size_t>(index));
    const SummonCounter& counter = *GetSummons(banner.GetType()).FindCounter(banner.GetId());

    Find("UIGoodsItem")
        .GetOrAddComponent<UIGoodsItem>()
        .Reset({GetSummonGoods(banner.GetType()), step.GetRewardId(), step.GetRewardCount(), step.GetRewardCount()});
    SetText("Text", std::to_string(step.GetThreshold()));
    const bool bTaken = counter.GetReceiveCount() >= step.GetThreshold();
    SetShown("Noti", SummonCollection::CanReceiveStep(counter, step));
    SetShown("UIGoodsItem/Check", bTaken);
    SetShown("UIGoodsItem/Dimmed", bTaken);
}

Task<> UIPopupSummonPickUpItem::OnClickItem()
{
    SummonCollection& summons = GetSummons(m_banner->GetType());
    const SummonPickUpChoice& step = m_banner->GetChoices().at(static_cast<size_t>(m_nIndex));
    if (!SummonCollection::CanReceiveStep(*summons.FindCounter(m_banner->GetId()), step))
        co_return OpenCardScreen(m_banner->GetType(), step.GetRewardId());
    co_await ClaimAsync(summons.ReceiveSteps(m_banner->GetId(), m_nIndex), RewardAddType::NONE);
    UIManager::Instance().RefreshScreen(PopupId::UIPopupSummon);
}

} // namespace lantern
