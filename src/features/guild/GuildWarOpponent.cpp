#include "features/guild/GuildWarOpponent.h"

namespace lantern {

void GuildWarOpponent::Clear()
{
    m_guildName.clear();
    m_markIndex = 0;
    m_members.clear();
    m_battleLog.clear();
    m_bonus.fill(0);
}

} // namespace lantern
