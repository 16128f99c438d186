// A pet in a list; a tap opens its own screen.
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
