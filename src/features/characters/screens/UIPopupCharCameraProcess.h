// Asks who is to lead the party: the camera follows that hero. The members can be tapped on the screen below
// (DeckPage).
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupCharCameraProcess : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset();
    void OnClickEsc() override;
};

} // namespace lantern
