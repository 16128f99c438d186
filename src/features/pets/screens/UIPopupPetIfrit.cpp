/*
 * Adds the pet's part to the shared ifrit screen: which pet is upgraded, and what its bonuses are
 * now and one level later.
 */
#include "features/pets/screens/UIPopupPetIfrit.h"

#include "features/pets/OwnedPet.h"
#include "features/pets/screens/PetStatName.h"
#include "features/pets/screens/UIPopupPetView.h"
#include "tables/CollectionRows.h"
#include "ui/ScreenClasses.h"

#include <fmt/format.h>

namespace lantern {

LANTERN_SCREEN(UIPopupPetIfrit);

void UIPopupPetIfrit::Reset()
{
    // Set before Show, as ShowBonuses needs the pet.
    m_pet = &UIPopupPetView::FindPet();
    Show(*m_pet, m_pet->GetRow().GetModelName());
}

void UIPopupPetIfrit::ShowBonuses(bool bHighest)
{
    for (int slot = 0; slot < OwnedPet::StatCount; ++slot) {
        // Slots count from 0, the rows in the layout from 1.
        const std::string row = fmt::format("Info/UIPopupPetIfritItem ({})", slot + 1);
        ShowPetStatName(Find(row), *m_pet, slot, "TextDesc");
        // At the highest level there is no next value, so only the current one is passed.
        SetText(row + "/TextValue",
                FormatStep(m_pet->GetStatValue(slot),
                           bHighest ? std::nullopt : std::optional(m_pet->GetStatValue(slot, false, 1))));
    }
}

} // namespace lantern
