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

Task<std::vector<Document>> CloudHost::QueryOpponentsAsync(BattleType arena, int ratingGap)
{
    return m_cloud.Arena().QueryByRatingAsync(arena, ratingGap);
}

Task<std::optional<Document>> CloudHost::ReadRankingAsync(BattleType ranking, std::string name)
{
    return m_cloud.GetRankingDocumentAsync(ranking, std::move(name));
}

} // namespace lantern
