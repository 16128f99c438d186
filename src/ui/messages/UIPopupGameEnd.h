// Quit dialog. The player can also choose sleep mode, in which the party goes on fighting.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupGameEnd : public UIPopupBase
{
public:
    void OnCreate() override;
    void OnShow() override;

private:
    void OnClickSleep();
    void OnClickEnd();
};

} // namespace lantern
