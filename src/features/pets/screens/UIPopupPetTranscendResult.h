// Result of a pet's ascension: its bonuses before and after.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class OwnedPet;
class UIPopupPetItem;

class UIPopupPetTranscendResult : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(OwnedPet& pet);
    void Reset(); // the pet that is shown

private:
    UIPopupPetItem* m_card = nullptr;
};

} // namespace lantern
