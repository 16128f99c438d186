// The player's guild, its war of the day, and the leaderboards of guilds for this week and last week.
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
    int rank = 0; // 0: not among the top hundred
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
    // Reads a week's document. `mine` is the player's guild as it is now, which is shown while it has no rank.
    void Load(GuildRankingType week, const Document& document, GuildRankingEntry mine);

    // Of the last request for a list, whether or not the world had one: in server seconds, 0 for none.
    std::int64_t GetLoadTime(GuildRankingType week) const { return m_loadTimes[week]; }
    void SetLoadTime(GuildRankingType week, std::int64_t time) { m_loadTimes[week] = time; }

private:
    EnumArray<GuildRankingType, std::vector<GuildRankingEntry>> m_lists;
    EnumArray<GuildRankingType, GuildRankingEntry> m_mine;
    EnumArray<GuildRankingType, std::int64_t> m_loadTimes{};
};

class GuildWarService : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Clear();
    void ResetWeekly();

    GuildInfo& GetGuild() { return m_guild; }
    const GuildInfo& GetGuild() const { return m_guild; }
    void SetGuild(GuildInfo guild) { m_guild = std::move(guild); }
    GuildWarOpponent& GetOpponent() { return m_opponent; }
    GuildRankingService& Ranking() { return m_ranking; }

    GuildMember* GetMyGuildMember();         // null without a guild
    bool IsMaster() const;                   // the player leads the loaded guild
    void AddRating(std::int64_t rating);     // also adds experience to the guild
    std::int64_t CalcThisWeekRating() const; // of the members, and bonuses of the war
    int GetMyRankingReward() const;

private:
    GuildInfo m_guild;
    GuildWarOpponent m_opponent;
    GuildRankingService m_ranking;
};

} // namespace lantern
