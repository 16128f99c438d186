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
    void Refresh() override;

    void OnCreate() override;

private:
    void Select(PassType first, int tier);
    void Show(ListScroll scroll);
    void LayOutTabs(ListScroll scroll);
    void LayOutTabs(std::string_view strip, PassType first, ListScroll scroll);

    PassType m_ePassType = PassType::LEVEL1;
    TabBar m_levels;
    TabBar m_stages;
};

} // namespace lantern
