// Lists the pets that were ascended together.
#pragma once

#include "features/pets/screens/UIPopupPetItem.h"
#include "ui/shared/AscendAllResult.h"

namespace lantern {

class UIPopupPetTranscendResultAll : public AscendAllResult<UIPopupPetItem>
{
protected:
    void Show(UIPopupPetItem& card, int petId) override;
};

} // namespace lantern
