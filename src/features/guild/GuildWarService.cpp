/*
 * Keeps one player's guild, war opponent and weekly rankings in memory and answers questions that
 * need more than one of them. The player's own member is looked up by user server key on each call
 * instead of being stored, so replacing the guild through SetGuild leaves no stale pointer here.
 */
#include "features/guild/GuildWarService.h"

#include "player/PlayerData.h"
#include "player/shared/RankingRows.h"

#include <algorithm>

namespace lantern {

void GuildRankingEntry::VisitFields(DocumentFields& fields)
{
    fields.Required("Rank", rank);
    fields.Optional("MarkIndex", markIndex);
    fields.Optional("Level", level);
    fields.Optional("GuildName", guildName);
    fields.Optional("Rating", rating);
}

void GuildRankingService::Clear()
{
    m_lists.fill({});
    m_mine.fill({});
    m_loadTimes.fill(0);
}

void GuildRankingService::Load(GuildRankingType week, const Document& document, GuildRankingEntry mine)
{
    m_lists[week] = ReadRankingRows<GuildRankingEntry>(document);
    // A guild that isn't in the list stays at rank 0. If its name is found, the rank, level and
    // rating of that row replace the current ones, so the player's own panel agrees with the list;
    // the mark stays the current one.
    mine.rank = 0;
    const auto listed = std::ranges::find(m_lists[week], mine.guildName, &GuildRankingEntry::guildName);
    if (listed != m_lists[week].end()) {
        mine.rank = listed->rank;
        mine.level = listed->level;
        mine.rating = listed->rating;
    }
    m_mine[week] = std::move(mine);
}

void GuildWarService::Clear()
{
    m_guild = {};
    m_opponent.Clear();
    m_ranking.Clear();
}

void GuildWarService::ResetWeekly()
{
    m_opponent.GetBonus().fill(0);
    // This also sets the load times back to 0, so this week's list counts as old at the next
    // visit.
    m_ranking.Clear();
}

GuildMember* GuildWarService::GetMyGuildMember()
{
    return m_guild.FindMember(Player().GetUserServerKey());
}

bool GuildWarService::IsMaster() const
{
    const GuildMember* member = m_guild.FindMember(Player().GetUserServerKey());
    return member && member->GetMemberGradeType() == GuildGrade::MASTER;
}

void GuildWarService::AddRating(std::int64_t rating)
{
    GuildMember* member = GetMyGuildMember();
    if (!member)
        return;
    // Member and guild get the same amount: a rating of 50 also passes 50 to AddExp.
    member->SetRatingThisWeek(member->GetRatingThisWeek() + rating);
    m_guild.AddExp(rating);
}

std::int64_t GuildWarService::CalcThisWeekRating() const
{
    return m_guild.SumRatingThisWeek() + m_opponent.GetBonusTotal();
}

int GuildWarService::GetMyRankingReward() const
{
    const GuildMember* member = m_guild.FindMember(Player().GetUserServerKey());
    return member ? m_guild.GetRankingReward(*member, m_ranking.GetMine(GuildRankingType::LAST_WEEK).rank) : 0;
}

} // namespace lantern
