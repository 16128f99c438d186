// Upgrade screen for the ifrit of a pet: a guardian spirit, whose level raises the pet's bonuses to the party.
#pragma once

#include "ui/shared/IfritScreen.h"

namespace lantern {

class OwnedPet;

class UIPopupPetIfrit : public IfritScreen
{
public:
    UIPopupPetIfrit() : IfritScreen(PopupId::UIPopupPetIfritDesc) {}

    void Reset();

protected:
    void ShowBonuses(bool bHighest) override;

private:
    OwnedPet* m_pet = nullptr;
};

} // namespace lantern
