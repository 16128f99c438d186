// A guild and its members. A player without a guild can join it here, or withdraw a request to join.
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
    void Reset(const GuildInfo& guild, bool bJoin); // `bJoin`: with the button to join
    void Refresh() override { Show(ListScroll::Keep); }

private:
    void Show(ListScroll scroll);
    bool IsOwn() const; // the player is a member, or has asked to join
    Task<> OnClickJoin();
    Task<> JoinAsync();
    Task<> WithdrawAsync();

    GuildInfo m_guild;
    bool m_bJoin = false;
    RowList<View> m_rows;
};

} // namespace lantern
