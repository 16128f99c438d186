// A pet's ifrit, which raises what the pet gives the party.
#pragma once

#include "ui/shared/IfritScreen.h"

namespace lantern {

class OwnedPet;

class UIPopupPetIfrit : public IfritScreen
{
public:
    UIPopupPetIfrit() : IfritScreen(UserPart::PETS, PopupId::UIPopupPetIfritDesc, PopupId::UIPopupPetView) {}

    void Reset();

protected:
    void ShowBonuses(bool bHighest) override;

private:
    OwnedPet* m_pet = nullptr;
};

} // namespace lantern
