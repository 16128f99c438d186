#include "features/guild/GuildWarService.h"

#include "player/PlayerData.h"

namespace lantern {

void GuildRankingService::Clear()
{
    m_lists.fill({});
    m_mine.fill({});
}

void GuildWarService::Clear()
{
    m_guild = {};
    m_opponent.Clear();
    m_ranking.Clear();
}

GuildMember* GuildWarService::GetMyGuildMember()
{
    return m_guild.FindMember(Player().GetUserServerKey());
}

} // namespace lantern
