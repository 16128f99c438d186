// Claiming a reward: mark it in the record first, so that a second tap finds nothing; then give it and save both
// together; then draw the screen anew.
//
//     co_await ClaimAsync(Player().PostBox().ReceiveAll(), RewardAddType::USER_POST);
//     Refresh();
#pragma once

#include "core/AppTypes.h"
#include "core/Reward.h"
#include "engine/async/Task.h"

namespace lantern {

// Shows what the player has got. If there was nothing to claim, a message says so, and the flow is cancelled.
Task<RewardList> ClaimAsync(RewardList rewards, RewardAddType source);

} // namespace lantern
