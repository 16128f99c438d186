// One pet: its bonuses to the party, and buttons to upgrade and to equip it.
#pragma once

#include "ui/shared/CardScreen.h"

namespace lantern {

class OwnedPet;

class UIPopupPetView : public CardScreen
{
public:
    UIPopupPetView();

    void OnCreate() override;
    void Reset(OwnedPet& pet);
    void Reset(); // the first one of the list
    void Refresh() override;
    void OnClickEsc() override;

    // The pet for screens that are opened from this one: the shown pet, else the first one.
    static OwnedPet& FindPet();

protected:
    void ShowNeighbour(int offset) override;
    void ShowAscension(int id) override;

private:
    void OnClickEquip();

    OwnedPet* m_pet = nullptr;
};

} // namespace lantern
