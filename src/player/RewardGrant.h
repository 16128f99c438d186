// Grants rewards: changes the records by the type of the goods.
#pragma once

#include "core/AppTypes.h"
#include "core/Reward.h"
#include "player/UserParts.h"

namespace lantern {

class PlayerData;

struct RewardGrant
{
    RewardList rewards;   // as granted: random heroes chosen, stage gold calculated, equal goods merged
    UserParts dirtyParts; // to be saved, including those that belong to the source of the rewards
};

// Changes the records only. PlayerHost::ApplyRewardsAsync also saves and shows the rewards.
RewardGrant GrantRewards(PlayerData& player, RewardList rewards, RewardAddType source);

} // namespace lantern
