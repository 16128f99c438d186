// Asks the player to rate the game in the app store. The first visit there gives a random hero of the top rarity.
#pragma once

#include "engine/async/Task.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupReview : public UIPopupBase
{
public:
    void OnCreate() override;

private:
    Task<> OnClickOk();
};

} // namespace lantern
