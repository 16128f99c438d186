// The guild war in the guild's document: who is fought today, who attacked whom, and what the guild won by it.
#pragma once

#include "engine/async/Task.h"
#include "engine/device/Clock.h"
#include "engine/documents/DocumentTransaction.h"

#include <string>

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

// An attack of the player that begins, or one that has ended.
struct GuildWarAttack
{
    int day = 0; // of the war to which the place belongs
    int place = 0;
    bool bBegins = false;
    bool bWon = false;
    std::string attacker; // member's key
    Document log;         // the attacker's entry in the war's log
};
GuildWarAttack MakeAttack(PlayerData& player, const GuildWarMember& target);
// What it changes in the guild's document as that is now. Others attack at the same time.
Document BuildAttack(const GuildWarAttack& attack, const Document& guild);

} // namespace lantern
