// Options, account, and links to community, support and terms.
#pragma once

#include "engine/async/Task.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupOption : public UIPopupBase
{
public:
    void Reset();
    void Refresh() override;

    void OnCreate() override;

private:
    void OnClickGames();
    void OnClickAccount();
    void OnClickPlayerId();
    void ShowTooltip(bool bShown);
    Task<> LeaveAccount();
    Task<> LinkAccount();
};

} // namespace lantern
