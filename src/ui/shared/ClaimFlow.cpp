#include "ui/shared/ClaimFlow.h"

#include "cloud/CloudStoreService.h"
#include "core/TextId.h"
#include "ui/UIManager.h"

namespace lantern {

Task<RewardList> ClaimAsync(RewardList rewards, RewardAddType source)
{
    if (rewards.empty()) {
        ShowMessage(TextId::NoRewardsToClaim);
        throw TaskCancelled{};
    }
    rewards = co_await Cloud().ApplyRewardsAsync(std::move(rewards), source);
    Player().Host().RefreshDots();
    co_return rewards;
}

} // namespace lantern
