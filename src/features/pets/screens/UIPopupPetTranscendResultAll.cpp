/*
 * Fills one card of the shared result list from the owned pet whose id the base class passes in.
 */
#include "features/pets/screens/UIPopupPetTranscendResultAll.h"

#include "features/pets/PetCollection.h"
#include "player/PlayerData.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIPopupPetTranscendResultAll);

void UIPopupPetTranscendResultAll::Show(UIPopupPetItem& card, int petId)
{
    card.Reset(*Player().Pets().GetPet(petId));
}

} // namespace lantern
