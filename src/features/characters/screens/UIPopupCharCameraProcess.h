// Asks for the leader of the party, whom the camera follows. The members can be tapped on the screen below (DeckPage).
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
