// Asks the player to tap the new leader of a deck, whom the camera follows. The page below (DeckPage) shows the
// members.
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
