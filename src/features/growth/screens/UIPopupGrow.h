// The growth screen: everything that makes the whole party stronger. It leaves the upper half to the battle, so that
// one sees what it does.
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

    double m_held = 0; // as it is shown
};

} // namespace lantern
