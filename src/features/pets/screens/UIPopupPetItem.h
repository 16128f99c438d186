// Card of a pet in a list. A tap opens its screen.
#pragma once

#include "ui/shared/SummonedCardItem.h"

namespace lantern {

class OwnedPet;

class UIPopupPetItem : public SummonedCardItem
{
public:
    void Reset(OwnedPet& pet);
};

} // namespace lantern
