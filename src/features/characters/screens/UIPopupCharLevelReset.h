// Asks whether to reset a hero to level 1, which is free below the top rarity.
#pragma once

#include "ui/shared/LevelResetPopup.h"

namespace lantern {

class UIPopupCharLevelReset : public LevelResetPopup
{
public:
    void OnCreate() override;
    void Reset();

protected:
    SummonedCard& FindCard() const override;
};

} // namespace lantern
