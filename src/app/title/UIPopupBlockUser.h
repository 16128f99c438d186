// The operators have closed this account. What is left is to write to them.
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
