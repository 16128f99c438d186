// Asks whether to reset a pet to level 1.
#pragma once

#include "ui/shared/LevelResetPopup.h"

namespace lantern {

class UIPopupPetLevelReset : public LevelResetPopup
{
public:
protected:
    SummonedCard& FindCard() const override;
};

} // namespace lantern
