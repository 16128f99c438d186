// Level passes and stage passes, in ten tiers each. The tab of a tier appears when the player gets near it.
#pragma once

#include "features/shop/screens/PassStepList.h"
#include "ui/shared/TabBar.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupPass : public UIPopupBase
{
public:
    void Reset();
    void Refresh() override { Show(ListScroll::Keep); }

    void OnCreate() override;
    void OnUpdate() override;

private:
    void Select(PassType first, int tier);
    void Show(ListScroll scroll);
    void LayOutTabs(std::string_view strip, PassType first);

    PassType m_ePassType = PassType::LEVEL1;
    std::int64_t m_progress = 0; // level or stage at the last update
    TabBar m_levels;
    TabBar m_stages;
};

} // namespace lantern
