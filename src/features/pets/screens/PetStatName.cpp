/*
 * Writes a stat's name into a screen row and switches the row off for an unused slot.
 */
#include "features/pets/screens/PetStatName.h"

#include "features/pets/OwnedPet.h"
#include "tables/StatNames.h"
#include "ui/View.h"

namespace lantern {

void ShowPetStatName(SceneObject& row, const OwnedPet& pet, int slot, std::string_view text)
{
    const BonusStatType stat = pet.GetStatType(slot);
    row.SetActive(stat != BonusStatType::NONE);
    // A hidden row keeps its old text until it is shown again.
    if (stat != BonusStatType::NONE)
        FindWidget<Text>(row, text).SetText(GameUtil::GetStatName(stat));
}

} // namespace lantern
