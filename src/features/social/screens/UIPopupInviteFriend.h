// Copies an invitation for friends to the clipboard. The first time earns a reward.
#pragma once

#include "engine/async/Task.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupInviteFriend : public UIPopupBase
{
public:
    void Refresh() override;

    void OnCreate() override;

private:
    Task<> OnClickOk();
};

} // namespace lantern
