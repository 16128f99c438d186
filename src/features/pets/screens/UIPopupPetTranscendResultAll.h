// Lists the pets that were ascended together.
#pragma once

#include "features/pets/screens/UIPopupPetItem.h"
#include "ui/shared/AscendedCards.h"

namespace lantern {

class UIPopupPetTranscendResultAll : public AscendedCards<UIPopupPetItem>
{
protected:
    void Show(UIPopupPetItem& card, int petId) override;
};

} // namespace lantern
