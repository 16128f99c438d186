// Pets page of the hero screen: the equipped pet above a list of all pets.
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
