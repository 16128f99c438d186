// Pets page of the hero screen: the equipped pet above a list of all pets, and a button that ascends all that can.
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
    Task<> OnClickAscendAll();

    RowList<UIPopupPetItem> m_cards;
};

} // namespace lantern
