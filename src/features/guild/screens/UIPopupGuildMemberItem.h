// A member of the player's guild: what he did for it this week, and when he last checked in. The player does that on
// his own row, once a day.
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
