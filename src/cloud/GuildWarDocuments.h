// The guild war, which is a part of the guild's document: the opponent of the day, its attacks and their log.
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

    // To be called before the war's map opens: loads the war, and finds an opponent if the day has none yet. False when
    // the player isn't a member of a guild.
    Task<bool> VisitAsync();

private:
    Task<> FindOpponentAsync();
    Task<> ReleaseAbandonedAsync();

    CloudStoreService& m_cloud;
};

// Loads today's war from the guild's document.
void ReadGuildWar(const Document& guild, GuildWarOpponent& opponent);

// The start or the end of the player's attack on an opponent.
struct GuildWarAttack
{
    int day = 0;       // of the war
    int nodeIndex = 0; // of the opponent; see GuildWarMember
    bool bBegins = false;
    bool bWon = false;
    std::string attacker; // member's key
    Document log;         // the attacker's entry in the war's log
};
GuildWarAttack MakeAttack(PlayerData& player, const GuildWarMember& target);
// The fields that the attack changes in the current document of the guild. Other members attack at the same time.
Document BuildAttackChange(const GuildWarAttack& attack, const Document& guild);

} // namespace lantern
