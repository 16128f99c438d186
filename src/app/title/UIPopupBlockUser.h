// The operators have closed this account. The player can only write to them.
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
