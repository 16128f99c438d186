// A guild member's row, with this week's rating and the last check-in. The player's own row has the button for the
// daily check-in.
#pragma once

#include "engine/async/Task.h"
#include "ui/View.h"

namespace lantern {

class GuildMember;

class UIPopupGuildMemberItem : public View
{
public:
    void OnCreate() override;
    void Reset(const GuildMember& member);

private:
    Task<> OnClickAttend();
};

} // namespace lantern
