/*
 * Grants rewards within a draw and merges the parts they changed into the draw's set, so marks
 * already made there survive.
 */
#include "player/RandomDraw.h"

#include "player/RewardGrant.h"

#include <utility>

namespace lantern {

RewardList RandomDraw::Give(PlayerData& player, RewardList rewards, RewardAddType source)
{
    RewardGrant grant = GrantRewards(player, std::move(rewards), source);
    changed |= grant.changed;
    return std::move(grant.rewards);
}

} // namespace lantern
