/*
 * Writes the name of a pet's stat into a row, or hides the row if the slot is unused.
 */
#include "features/pets/screens/PetStat.h"

#include "features/pets/OwnedPet.h"
#include "tables/StatNames.h"
#include "ui/View.h"

namespace lantern {

void ShowPetStat(SceneObject& row, const OwnedPet& pet, int slot, std::string_view text)
{
    const BonusStatType stat = pet.GetStatType(slot);
    row.SetActive(stat != BonusStatType::NONE);
    // The text widget is looked up only when there is a stat to name.
    if (stat != BonusStatType::NONE)
        FindWidget<Text>(row, text).SetText(GameUtil::GetStatName(stat));
}

} // namespace lantern
