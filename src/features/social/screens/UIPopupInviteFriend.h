// An invitation to pass on to friends. The first one earns a gift.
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
