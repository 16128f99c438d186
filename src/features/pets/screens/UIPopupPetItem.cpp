/*
 * Fills a list card with a pet's icon and equipped mark, and opens that pet's screen on a tap.
 */
#include "features/pets/screens/UIPopupPetItem.h"

#include "features/pets/OwnedPet.h"
#include "features/pets/screens/UIPopupPetView.h"
#include "tables/CollectionRows.h"
#include "ui/UIManager.h"

namespace lantern {

void UIPopupPetItem::Reset(OwnedPet& pet)
{
    ShowCard(pet, pet.GetRow().GetIconName());
    SetShown("Equip", pet.IsSelectedPet());
    // The handler keeps a reference, so the pet must outlive it.
    SetOnClick([&pet] { Open<UIPopupPetView>(pet); });
}

} // namespace lantern
