/*
 * Shows one owned pet and keeps a pointer to it, which the stat texts, paging and the equip button
 * read. Reset stores that pointer first and then draws the model and the card. Equipping changes
 * the selection in the pet collection, saves, reloads the battle pet and leaves through
 * OnClickEsc, which also sorts the collection.
 */
#include "features/pets/screens/UIPopupPetView.h"

#include "battle/BattleModeManager.h"
#include "core/constants/UnlockStages.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/events/StoryProgress.h"
#include "features/pets/PetCollection.h"
#include "features/pets/screens/PetStatName.h"
#include "features/pets/screens/UIPopupPetTranscendResult.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "tables/CollectionRows.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/ModelSlot.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupPetView);

namespace {
constexpr CardFeature Features[] = {{"btnIfrit", GameConstants::IfritUnlockStage, PopupId::UIPopupPetIfrit}};
} // namespace

UIPopupPetView::UIPopupPetView()
    : CardScreen({.features = Features,
                  .levelReset = PopupId::UIPopupPetLevelReset,
                  .tooHighToReset = TextId::PetLevelTooHighToReset,
                  .stars = "TopInfo",
                  .names = "Info",
                  .buttons = "BottomInfo"})
{
}

void UIPopupPetView::OnCreate()
{
    CardScreen::OnCreate();
    Bind("BottomInfo/btnEquip", &UIPopupPetView::OnClickEquip);
}

// Takes the front of the collection's order, so the player must own at least one pet.
void UIPopupPetView::Reset()
{
    Reset(*Player().Pets().GetPets().GetOrder().front());
}

void UIPopupPetView::Reset(OwnedPet& pet)
{
    m_pet = &pet;
    ShowModel(Find("TopInfo/Char/Char"), pet.GetRow().GetModelName());
    Show(pet);
}

// An open view is expected to have been through Reset already, since its pointer is dereferenced
// without a check.
OwnedPet& UIPopupPetView::FindPet()
{
    const auto* view = Opened<UIPopupPetView>();
    return view ? *view->m_pet : *Player().Pets().GetPets().GetOrder().front();
}

void UIPopupPetView::Refresh()
{
    CardScreen::Refresh();
    for (int slot = 0; slot < OwnedPet::StatCount; ++slot) {
        // Slots count from 0 but the scene objects from 1, so slot 0 fills Value1.
        const std::string row = fmt::format("Info/Value/Value{}", slot + 1);
        ShowPetStatName(Find(row), *m_pet, slot);
        SetText(row + "/TextDesc", GameUtil::FormatDecimals(m_pet->GetStatValue(slot), 2) + "%");
    }
    SetText("BottomInfo/btnEquip/Text",
            GetText(m_pet->IsSelectedPet() ? TextId::ButtonSendHome : TextId::ButtonTakeAlong));
}

// --- taps ---

void UIPopupPetView::ShowNeighbour(int offset)
{
    const PetCollection& pets = Player().Pets();
    Reset(*pets.GetPet(pets.GetNeighbourPetId(m_pet->GetId(), offset)));
}

void UIPopupPetView::ShowAscension(int id)
{
    Open<UIPopupPetTranscendResult>(*Player().Pets().GetPet(id));
}

void UIPopupPetView::OnClickEquip()
{
    // Read before the id is written, because the same button both equips and unequips. Id 0 stands
    // for no pet, and only equipping adds story progress.
    const bool bEquip = !m_pet->IsSelectedPet();
    Player().Pets().SetEquippedPetId(bEquip ? m_pet->GetId() : 0);
    if (bEquip)
        Player().Story().AddProgress(StoryProgressType::EQUIP_PET, 1);
    Player().Host().SaveInBackground();
    // Comes after the new id is stored, so the battle pet is reset with the new selection in
    // place.
    BattleModeManager::Get().GetTeam(TeamSide::PLAYER).GetPet().Reset(true);
    OnClickEsc();
    SoundService::Instance().PlaySound(SoundId::UI_EQUIP);
}

void UIPopupPetView::OnClickEsc()
{
    CardScreen::OnClickEsc();
    Player().Pets().SortPets();
}

} // namespace lantern
