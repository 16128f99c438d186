// The servers rest. All one can do is ask the community, or come back later.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupServerMaintenance : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset();
    bool KeyDownEsc() override { return true; }

private:
    void OnClickOk();
};

} // namespace lantern
