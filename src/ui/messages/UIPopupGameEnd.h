// Asks whether to quit. The party can also fight on while the screen sleeps.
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
