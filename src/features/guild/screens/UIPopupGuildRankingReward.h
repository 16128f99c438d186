// Reward for the guild's rank last week: crystals for the whole guild, and the player's share.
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

// The reward for each rank. The layout has all texts.
class UIPopupGuildRankingRewardInfo : public UIPopupBase
{
};

} // namespace lantern
