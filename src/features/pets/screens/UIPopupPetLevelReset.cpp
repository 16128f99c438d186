/*
 * Tells the shared reset popup which card it acts on: the pet of UIPopupPetView, looked up at each
 * call.
 */
#include "features/pets/screens/UIPopupPetLevelReset.h"

#include "features/pets/OwnedPet.h"
#include "features/pets/screens/UIPopupPetView.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIPopupPetLevelReset);

SummonedCard& UIPopupPetLevelReset::FindCard() const
{
    return UIPopupPetView::FindPet();
}

} // namespace lantern
