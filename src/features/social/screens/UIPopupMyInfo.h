// The player's own card, and the sum of all bonuses for the leader of the party.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupProfileItem;

class UIPopupMyInfo : public UIPopupBase
{
public:
    void Refresh() override;

    void OnCreate() override;

private:
    void ShowStats();
    void OnClickProfile();

    UIPopupProfileItem* m_profile = nullptr;
};

} // namespace lantern
