// One pet: what it gives the party, all that makes it stronger, and whether it runs along.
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

    // The pet for the screens that open from here: the one that is shown, else the first one.
    static OwnedPet& FindPet();

protected:
    void ShowNeighbour(int offset) override;
    void ShowAscension(int id) override;

private:
    void OnClickEquip();

    OwnedPet* m_pet = nullptr;
};

} // namespace lantern
