// Deletes the account once the player has typed its name as confirmation.
#pragma once

#include "engine/async/Task.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupAccountDelete : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset();

private:
    void OnClickYes();
    Task<> DeleteAsync();
};

} // namespace lantern
