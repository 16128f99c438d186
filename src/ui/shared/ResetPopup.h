// Base of the dialogs that reset upgrades, which refunds their cost for a fee in crystals.
#pragma once

#include "engine/async/Task.h"
#include "player/shared/UpgradeResult.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class ResetPopup : public UIPopupBase
{
public:
    void OnCreate() override;

protected:
    void Show(std::string returned, double price) const;

    virtual UpgradeResult DoReset() = 0;

    Task<> OnClickOk();
};

} // namespace lantern
