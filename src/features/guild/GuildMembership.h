// The player's membership in a guild, with daily and weekly actions there.
#pragma once

#include "core/FeatureTypes.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"

#include <cstdint>
#include <string>

namespace lantern {

class GuildMembership : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Clear();
    void Tick(); // corrects days in the future, left by a wrong clock

    const std::string& GetGuildName() const { return m_guildName; } // also while a request to join is pending
    void SetGuildName(std::string name) { m_guildName = std::move(name); }
    GuildJoinState GetJoinState() const { return m_eJoinState; }
    void SetJoinState(GuildJoinState state) { m_eJoinState = state; }
    int GetAttendDate() const { return m_attendDate; } // yyyymmdd
    void SetAttendDate(int date) { m_attendDate = date; }
    int GetQuitDate() const { return m_quitDate; }
    void SetQuitDate(int date) { m_quitDate = date; }
    int GetDungeonIndex() const { return m_dungeonIndex; } // stage of the guild boss, from 0
    void SetDungeonIndex(int index) { m_dungeonIndex = index; }
    int GetRankingRewardWeek() const { return m_rankingRewardWeek; }
    void SetRankingRewardWeek(int week) { m_rankingRewardWeek = week; }
    // Still set at the next start when the battle was interrupted; that costs its ticket.
    bool GetDoingGuildWarBattle() const { return m_bDoingGuildWarBattle; }
    void SetDoingGuildWarBattle(bool bDoing) { m_bDoingGuildWarBattle = bDoing; }

    bool IsInGuild() const { return !m_guildName.empty() && m_eJoinState == GuildJoinState::JOINED; }
    bool HasLeftToday() const; // the player can't join another one before tomorrow
    bool CanAttend() const;
    bool HasPendingApprovals() const;
    bool CanEnterGuildDungeon() const;
    bool CanEnterGuildWar() const;
    bool HasGuildDungeonTickets() const { return CanEnterGuildDungeon() || CanEnterGuildWar(); }
    bool HasGuildShopNoti() const;
    bool HasGuildRankingReward() const;
    bool HasGuildNotice() const;                 // something to do or to claim, which a red dot shows
    std::int64_t GetGuildBossStageValue() const; // level of the boss

    void VisitFields(DocumentFields& document);

private:
    std::string m_guildName;
    GuildJoinState m_eJoinState = GuildJoinState::NOT_JOIN;
    int m_attendDate = 0;
    int m_quitDate = 0;
    int m_dungeonIndex = 0;
    int m_rankingRewardWeek = 0;
    bool m_bDoingGuildWarBattle = false;
};

} // namespace lantern
