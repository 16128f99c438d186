// The player's guild: members, dungeons, shop and leaderboard.
#pragma once

#include "engine/async/Task.h"
#include "ui/shared/TabbedScreen.h"

namespace lantern {

class UIPopupGuild : public TabbedScreen
{
public:
    void OnCreate() override;
    void Reset();
    void Refresh() override; // closes it when the player is no longer a member

protected:
    void ShowFrame(int page) override;
};

// Opens the player's guild, or else the list of those that the player may join.
void OpenGuild(bool bMember);
Task<> OpenGuildAsync(); // after loading it

} // namespace lantern
