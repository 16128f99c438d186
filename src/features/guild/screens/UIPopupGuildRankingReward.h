// Reward for the guild's rank last week: crystals, which the members share by their ratings.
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
