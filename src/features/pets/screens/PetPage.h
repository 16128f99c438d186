// The pets' page of the heroes' screen: the one that runs with the party, and all of them to choose from.
#pragma once

#include "engine/async/Task.h"
#include "features/pets/screens/UIPopupPetItem.h"
#include "ui/shared/TabbedScreen.h"

namespace lantern {

class PetPage : public ScreenPage
{
public:
    void Refresh(ListScroll scroll) override;

    void OnCreate() override;

private:
    void OnClickTopEquipPet();
    Task<> OnClickCompose();

    RowList<UIPopupPetItem> m_cards;
};

} // namespace lantern
