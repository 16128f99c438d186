#include "player/DrawTransaction.h"

#include "player/RewardGrant.h"

#include <utility>

namespace lantern {

RewardList DrawTransaction::Grant(PlayerData& player, RewardList rewards, RewardAddType source)
{
    RewardGrant grant = GrantRewards(player, std::move(rewards), source);
    dirtyParts |= grant.dirtyParts;
    return std::move(grant.rewards);
}

} // namespace lantern
