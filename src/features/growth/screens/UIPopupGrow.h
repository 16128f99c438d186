// The growth screen, with upgrades for the whole party. It covers only the lower half of the screen, so that their
// effect on the battle is visible.
#pragma once

#include "core/GoodsTypes.h"
#include "ui/shared/TabbedScreen.h"

namespace lantern {

class UIPopupGrow : public TabbedScreen
{
public:
    void OnCreate() override;
    void Reset();

    void OnUpdate() override;

protected:
    void ShowFrame(int page) override;

private:
    void ShowGoods(GoodsType goods);

    double m_held = 0; // shown amount
};

} // namespace lantern
