// A pet has ascended: what it gave the party before, and what it gives now.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupPetItem;

class UIPopupPetTranscendResult : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset();

private:
    UIPopupPetItem* m_card = nullptr;
};

} // namespace lantern
