// Shown when the operators have blocked the account. The player can only contact them or quit.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupBlockUser : public UIPopupBase
{
public:
    void OnCreate() override;
    void OnShow() override;
    void OnClickEsc() override {}

private:
    void OnClickPlayerId();
    void OnClickOk();
};

} // namespace lantern
