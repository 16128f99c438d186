// Where rewards become the player's: the one place that knows what each kind of goods does to the records.
#pragma once

#include "core/AppTypes.h"
#include "core/Reward.h"
#include "player/UserParts.h"

namespace lantern {

class PlayerData;

struct RewardGrant
{
    RewardList rewards;   // as the player got them: heroes drawn, stage gold counted, same goods in one line
    UserParts dirtyParts; // to be saved, including those that belong to the source of the rewards
};

// Gives the rewards, at once and in memory. Saving and showing them is PlayerHost::ApplyRewardsAsync.
RewardGrant GrantRewards(PlayerData& player, RewardList rewards, RewardAddType source);

} // namespace lantern
