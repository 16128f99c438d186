// The player's own card, and what everything that he owns gives to whoever leads his party.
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
