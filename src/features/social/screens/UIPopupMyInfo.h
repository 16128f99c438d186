// The player's own profile, with the total stats of the party's leader.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupProfileItem;

class UIPopupMyInfo : public UIPopupBase
{
public:
    void Reset();
    void Refresh() override;

    void OnCreate() override;

private:
    void ShowStats();
    void OnClickProfile();

    UIPopupProfileItem* m_profile = nullptr;
};

} // namespace lantern
