// A hero back to level 1. Below the top rarity that is free.
#pragma once

#include "ui/shared/LevelResetPopup.h"

namespace lantern {

class UIPopupCharLevelReset : public LevelResetPopup
{
public:
    UIPopupCharLevelReset() : LevelResetPopup(UserPart::CHARACTERS, PopupId::UIPopupCharView) {}

    void OnCreate() override;
    void Reset();

protected:
    SummonedCard& FindCard() const override;
};

} // namespace lantern
