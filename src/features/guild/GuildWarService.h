// The player's guild, its war of the day, and how guilds stand this week and last week.
#pragma once

#include "features/guild/GuildInfo.h"
#include "features/guild/GuildWarOpponent.h"
#include "player/PlayerRecord.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace lantern {

struct GuildRankingEntry
{
    int rank = 0; // 0: not among the first hundred
    int markIndex = 0;
    std::int64_t level = 0;
    std::string guildName;
    std::int64_t rating = 0;

    void VisitFields(DocumentFields& fields);
};

class GuildRankingService
{
public:
    void Clear();
    std::vector<GuildRankingEntry>& GetList(GuildRankingType week) { return m_lists[week]; }
    GuildRankingEntry& GetMine(GuildRankingType week) { return m_mine[week]; }
    const GuildRankingEntry& GetMine(GuildRankingType week) const { return m_mine[week]; }
    // A week's document. The own guild shows its live rating until the document names it.
    void Load(GuildRankingType week, const Document& document, GuildRankingEntry mine);

private:
    EnumArray<GuildRankingType, std::vector<GuildRankingEntry>> m_lists;
    EnumArray<GuildRankingType, GuildRankingEntry> m_mine;
};

class GuildWarService : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Clear();

    GuildInfo& GetGuild() { return m_guild; }
    const GuildInfo& GetGuild() const { return m_guild; }
    void SetGuild(GuildInfo guild) { m_guild = std::move(guild); }
    GuildWarOpponent& GetOpponent() { return m_opponent; }
    GuildRankingService& Ranking() { return m_ranking; }

    GuildMember* GetMyGuildMember();         // none in no guild
    void AddRating(std::int64_t rating);     // what the player did for the guild: it is experience, too
    std::int64_t CalcThisWeekRating() const; // members and war together
    int GetMyRankingReward() const;

private:
    GuildInfo m_guild;
    GuildWarOpponent m_opponent;
    GuildRankingService m_ranking;
};

} // namespace lantern
