#include "cloud/CloudHost.h"

#include "cloud/CloudStoreService.h"

namespace lantern {

Task<> CloudHost::SaveAsync(UserParts parts)
{
    return m_cloud.SaveAsync(parts);
}

void CloudHost::SaveInBackground(UserParts parts)
{
    m_cloud.SaveAsync(parts, false).Forget();
}

void CloudHost::ScheduleSave(SaveKind kind)
{
    m_cloud.ScheduleSave(kind);
}

Task<RewardList> CloudHost::ApplyRewardsAsync(RewardList rewards, RewardAddType source, bool bPopup)
{
    return m_cloud.ApplyRewardsAsync(std::move(rewards), source, bPopup);
}

} // namespace lantern
