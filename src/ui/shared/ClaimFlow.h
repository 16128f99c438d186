// Claims rewards so that a second tap can't claim them again: the caller marks them as claimed in the record, then
// ClaimAsync grants them and saves both together.
//
//     co_await ClaimAsync(Player().PostBox().ReceiveAll(), RewardAddType::USER_POST);
//     Refresh();
#pragma once

#include "core/AppTypes.h"
#include "core/Reward.h"
#include "engine/async/Task.h"

namespace lantern {

// Shows and returns what the player received. Throws TaskCancelled, after a message, if there was nothing to claim.
Task<RewardList> ClaimAsync(RewardList rewards, RewardAddType source);

} // namespace lantern
