/*
 * Compares a pet's bonuses before and after an ascension, one row for each stat slot. The pet must
 * already have ascended when Reset runs, because the earlier values are calculated back from its
 * present state.
 */
#include "features/pets/screens/UIPopupPetTranscendResult.h"

#include "core/GameNumber.h"
#include "features/pets/OwnedPet.h"
#include "features/pets/screens/PetStatName.h"
#include "features/pets/screens/UIPopupPetItem.h"
#include "features/pets/screens/UIPopupPetView.h"
#include "ui/ScreenClasses.h"
#include "ui/SoundService.h"

#include <fmt/format.h>

namespace lantern {

LANTERN_SCREEN(UIPopupPetTranscendResult);

namespace {
// In the order of the slots, since the loop in Reset counts them alongside.
constexpr const char* Rows[OwnedPet::StatCount] = {"UIPopupPetTranscendResultItem", "UIPopupPetTranscendResultItem2"};
} // namespace

void UIPopupPetTranscendResult::OnCreate()
{
    m_card = &Find("UIPopupPetItem").AddComponent<UIPopupPetItem>();
}

void UIPopupPetTranscendResult::Reset()
{
    Reset(UIPopupPetView::FindPet());
}

void UIPopupPetTranscendResult::Reset(OwnedPet& pet)
{
    m_card->Reset(pet);
    // Must follow the card's Reset, which installs a handler that opens the pet's view.
    m_card->SetOnClick([this] { OnClickEsc(); }); // the pet's own view lies below
    m_card->ShowTranscendEf();
    // Each name is turned into a std::string, so that the child paths can be appended with +.
    for (int slot = 0; const std::string row : Rows) {
        ShowPetStatName(Find(row), pet, slot);
        // Calculated with one ascension less, at the present level and ifrit level.
        SetText(row + "/TextPrev", GameUtil::FormatDecimals(pet.GetStatValue(slot, true), 2) + "%");
        SetText(row + "/TextNext", GameUtil::FormatDecimals(pet.GetStatValue(slot), 2) + "%");
        ++slot;
    }
    SoundService::Instance().PlaySound(SoundId::UI_TRANSCEND);
}

} // namespace lantern
