// Crystals for last week's place: those of the whole guild, and the player's share of them.
#pragma once

#include "engine/async/Task.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupGuildRankingReward : public UIPopupBase
{
public:
    void OnCreate() override;
    void Refresh() override;

private:
    Task<> OnClickReceive();
};

// What each place brings. All of it stands in the layout.
class UIPopupGuildRankingRewardInfo : public UIPopupBase
{
};

} // namespace lantern
