// Shows received rewards. On closing, gold and crystals fly to their counters.
#pragma once

#include "core/Reward.h"
#include "ui/shared/RowList.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupBuyComplete : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(const RewardList& rewards);
    void OnClickEsc() override;

private:
    RowList<UIGoodsItem> m_items;
    RewardList m_rewards;
};

} // namespace lantern
