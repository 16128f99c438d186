// The terms of use, which the player must accept before the first sign-in.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupTerms : public UIPopupBase
{
public:
    void OnCreate() override;
    bool KeyDownEsc() override { return true; }

private:
    void OnClickOk();
};

} // namespace lantern
