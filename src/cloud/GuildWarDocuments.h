// The guild war in the guild's document: who is fought today, who attacked whom, and what the guild won by it.
#pragma once

#include "engine/async/Task.h"
#include "engine/documents/Document.h"

namespace lantern {

class CloudStoreService;
class GuildWarMember;
class GuildWarOpponent;
class PlayerData;

class GuildWarDocuments
{
public:
    explicit GuildWarDocuments(CloudStoreService& cloud) : m_cloud(cloud) {}

    // Before the war's map opens: reads how the war stands, and finds an enemy when the day has none yet. False when
    // the player is no member of a guild.
    Task<bool> VisitAsync();

private:
    Task<> FindOpponentAsync();
    Task<> ReleaseAbandonedAsync();

    CloudStoreService& m_cloud;
};

// Today's war in the document of the player's guild.
void ReadGuildWar(const Document& guild, GuildWarOpponent& opponent);

// What an attack of the player changes under "GuildWar1".
Document BuildAttack(PlayerData& player, const GuildWarMember& target);

} // namespace lantern
