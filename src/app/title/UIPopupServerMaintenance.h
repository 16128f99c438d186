// Shown while the servers are under maintenance. The player can open the community page, or quit.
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
