#include "player/DrawTransaction.h"

#include "player/RewardGrant.h"

#include <utility>

namespace lantern {

RewardList DrawTransaction::Grant(PlayerData& player, RewardList rewards, RewardAddType source)
{
    return GrantRewards(player, std::move(rewards), source);
}

} // namespace lantern
