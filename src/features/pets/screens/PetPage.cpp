/*
 * Shows the equipped pet's model above the cards of all pets and handles two taps: one opens the
 * equipped pet, the other ascends all pets that can. Refresh draws everything from PetCollection
 * and keeps no copy of its own. After a mass ascension the order is save, refresh, then result.
 */
#include "features/pets/screens/PetPage.h"

#include "features/pets/PetCollection.h"
#include "features/pets/screens/UIPopupPetTranscendResultAll.h"
#include "features/pets/screens/UIPopupPetView.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "tables/CollectionRows.h"
#include "ui/shared/LitButton.h"
#include "ui/shared/ModelSlot.h"
#include "ui/UIManager.h"

namespace lantern {

namespace {

// Null if no pet is equipped.
OwnedPet* FindEquippedPet()
{
    // The id is tested first because 0 stands for no pet, and GetPet would log a message if it
    // didn't find it.
    const PetCollection& pets = Player().Pets();
    return pets.GetEquippedPetId() > 0 ? pets.GetPet(pets.GetEquippedPetId()) : nullptr;
}

} // namespace

void PetPage::OnCreate()
{
    m_cards.Create(*this, "Scroll View/Viewport/Content/UIPopupPetItem", {.columns = 5, .pitch = 250, .margin = 20});
    Bind("Equip/Point/UIPopupCharPointItem (1)", &PetPage::OnClickTopEquipPet);
    Bind("BottomInfo/btnCompose", &PetPage::OnClickAscendAll);
}

void PetPage::Refresh(ListScroll scroll)
{
    PetCollection& pets = Player().Pets();
    // Sorted only when the list returns to its start, so that cards don't change places under the
    // player's finger on other refreshes.
    if (scroll == ListScroll::ToStart)
        pets.SortPets();
    const OwnedPet* equipped = FindEquippedPet();
    // An empty name is passed if no pet is equipped, so the slot doesn't go on with the previous
    // pet's model name.
    ShowModel(Find("Equip/Char/Char"), equipped ? equipped->GetRow().GetModelName() : "");
    m_cards.Fill(pets.GetPets(), [](UIPopupPetItem& card, OwnedPet* pet) { card.Reset(*pet); }, scroll);
    SetReady(Find("BottomInfo/btnCompose"), pets.CanTranscendAny());
}

void PetPage::OnClickTopEquipPet()
{
    // A tap on the empty place does nothing.
    if (OwnedPet* equipped = FindEquippedPet())
        Open<UIPopupPetView>(*equipped);
}

Task<> PetPage::OnClickAscendAll()
{
    // The pets are changed by this call, and their ids come back for the result screen. An empty
    // list means there is nothing to save or show.
    const std::vector<int> pets = Player().Pets().TranscendAll();
    if (pets.empty())
        co_return;
    co_await Player().Host().SaveAsync();
    RefreshScreen();
    Open<UIPopupPetTranscendResultAll>(pets);
}

} // namespace lantern
