// Dialog to delete the account. The player confirms by typing the nickname.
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
    Task<> OnClickYes();
    Task<> DeleteAsync();
};

} // namespace lantern
