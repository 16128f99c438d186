// One guild and its members. A player without a guild may ask to join it here, or withdraw the request.
#pragma once

#include "engine/async/Task.h"
#include "features/guild/GuildInfo.h"
#include "ui/shared/RowList.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupGuildJoinInfo : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(const GuildInfo& guild, bool bJoin); // with the button to join it, or only to look at
    void Refresh() override { Show(ListScroll::Keep); }

private:
    void Show(ListScroll scroll);
    bool IsOwn() const; // the player is in it, or has asked to be
    Task<> OnClickJoin();
    Task<> JoinAsync();
    Task<> WithdrawAsync();

    GuildInfo m_guild;
    bool m_bJoin = false;
    RowList<View> m_rows;
};

} // namespace lantern
