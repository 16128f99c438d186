#include "cloud/CloudHost.h"

#include "cloud/CloudStoreService.h"
#include "features/guild/GuildWarService.h"

namespace lantern {

Task<> CloudHost::SaveAsync()
{
    return m_cloud.SaveAsync();
}

Task<> CloudHost::SaveWithTimeoutAsync()
{
    if (m_cloud.Saves().IsStalled())
        m_cloud.SaveInBackground();
    else
        co_await m_cloud.Requests().AwaitWithTimeout(m_cloud.SaveAsync());
}

Task<> CloudHost::AwaitWithTimeoutAsync(Task<> work)
{
    return m_cloud.Requests().AwaitWithTimeout(std::move(work));
}

bool CloudHost::CheckWorldReachable()
{
    const bool bAnswers = !m_cloud.Saves().IsStalled();
    if (!bAnswers)
        m_cloud.Requests().ShowOutageMessage();
    return bAnswers;
}

// A save that has just succeeded proves that the world answers. An older one doesn't: the player may have disconnected
// since, to look at a draw and to quit before a bad one is saved.
Task<> CloudHost::ConfirmWorldReachableAsync()
{
    constexpr double RecentSeconds = 0.2;
    if (m_cloud.Saves().GetUnsavedSeconds() > RecentSeconds)
        co_await m_cloud.SaveOrCancelAsync();
}

Task<bool> CloudHost::SaveDrawAsync()
{
    return m_cloud.AwaitWrittenAsync({}, true);
}

void CloudHost::SaveInBackground()
{
    m_cloud.SaveInBackground();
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
    if (!m_cloud.Saves().IsStalled())
        co_await m_cloud.Requests().AwaitWithTimeout(m_cloud.Guild().LoadAsync());
}

Task<> CloudHost::SaveGuildMemberAsync(bool bTarget)
{
    std::optional<GuildWarMember> target;
    if (bTarget)
        target = m_cloud.Player().GuildWar().GetOpponent().GetTarget();
    co_await m_cloud.Requests().AwaitWithTimeout(m_cloud.Guild().SaveMatchAsync(std::move(target)));
}

Task<> CloudHost::SaveArenaEntryAsync(BattleType arena)
{
    const auto save = [this, arena](bool) { return m_cloud.Arena().SaveAsync(arena, false); };
    m_cloud.Requests().RetryUntilDone(save).Forget(); // without an overlay: only others look at it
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
