// Shown when the platform's game services need an update before the player can sign in. OK opens the store
// and quits the game.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupGooglePlayServices : public UIPopupBase
{
public:
    void OnCreate() override;
    bool KeyDownEsc() override { return true; }

private:
    void OnClickOk();
};

} // namespace lantern
