// Grants rewards: changes the records by the type of the goods.
#pragma once

#include "core/AppTypes.h"
#include "core/Reward.h"

namespace lantern {

class PlayerData;

// Changes the records only. PlayerHost::ApplyRewardsAsync also saves and shows the rewards. Returns them as granted:
// random heroes chosen, stage gold calculated, equal goods merged.
RewardList GrantRewards(PlayerData& player, RewardList rewards, RewardAddType source);

} // namespace lantern
