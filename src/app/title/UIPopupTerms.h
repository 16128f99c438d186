// The terms of use, before the first sign-in. There is no way around them.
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
