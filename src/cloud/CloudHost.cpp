#include "cloud/CloudHost.h"

#include "cloud/CloudStoreService.h"
#include "features/guild/GuildWarService.h"

namespace lantern {

Task<> CloudHost::SaveAsync(UserParts parts)
{
    return m_cloud.KeepAsync(parts);
}

void CloudHost::SaveInBackground(UserParts parts)
{
    m_cloud.SaveInBackground(parts);
}

void CloudHost::ScheduleSave(SaveKind kind)
{
    m_cloud.ScheduleSave(kind);
}

Task<RewardList> CloudHost::ApplyRewardsAsync(RewardList rewards, RewardAddType source, bool bPopup)
{
    return m_cloud.ApplyRewardsAsync(std::move(rewards), source, bPopup);
}

Task<> CloudHost::LoadGuildAsync()
{
    co_await m_cloud.GoOnAfter(m_cloud.Guild().LoadAsync());
}

Task<> CloudHost::SaveGuildMemberAsync(bool bTarget)
{
    const GuildWarMember* target = bTarget ? &m_cloud.Player().GuildWar().GetOpponent().GetTarget() : nullptr;
    co_await m_cloud.GoOnAfter(m_cloud.Guild().SaveMemberAsync(target));
}

Task<> CloudHost::SaveArenaEntryAsync(BattleType arena)
{
    m_cloud.Arena().SaveAsync(arena, false).Forget(); // only others look at it
    co_return;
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
