// Asks whether to reset something: what was spent on it is returned, for some crystals.
#pragma once

#include "engine/async/Task.h"
#include "player/shared/UpgradeResult.h"
#include "player/UserParts.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class ResetPopup : public UIPopupBase
{
public:
    void OnCreate() override;

protected:
    void Show(std::string returned, double price) const;

    virtual UpgradeResult DoReset() = 0;
    virtual UserParts GetChangedParts() const = 0;
    virtual void OnDone() {} // it is saved, and this screen is closed

    Task<> OnClickOk();
};

} // namespace lantern
