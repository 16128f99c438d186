// Today's opponent in the guild war: ten of its members on a map, and the log of attacks.
#pragma once

#include "features/arena/ArenaUserEntry.h"
#include "player/shared/PublicProfile.h"

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace lantern {

// Names of the fields of a war, which the guild's document stores by day. They can't change.
namespace GuildWarField {
inline constexpr const char* Opponent = "EnemyGuildName";
inline constexpr const char* MarkIndex = "MarkIndex";
inline constexpr const char* Defenders = "GuildWarMember"; // by position
inline constexpr const char* BattleLog = "GuildWarBattleLog";

inline constexpr const char* Hp = "Hp"; // of a defender
inline constexpr const char* Attacks = "DoingBattle";
inline constexpr const char* AttackTime = "DoingBattleTime";
inline constexpr const char* ChangedByAttacks[] = {Hp, Attacks, AttackTime};
} // namespace GuildWarField

// Key of a week's bonus, beside the days.
std::string GetWarBonusKey(int week);

class GuildWarMember : public PublicProfile
{
public:
    std::int64_t GetRating() const { return m_rating; }
    void SetRating(std::int64_t rating) { m_rating = rating; }
    int GetHp() const { return m_hp; } // 100, or 0 when defeated
    void SetHp(int hp) { m_hp = hp; }
    int GetDoingBattle() const { return m_doingBattle; } // attacks under way
    void SetDoingBattle(int count) { m_doingBattle = count; }
    std::int64_t GetDoingBattleTime() const { return m_doingBattleTime; }
    void SetDoingBattleTime(std::int64_t time) { m_doingBattleTime = time; }
    int GetNodeIndex() const { return m_nodeIndex; } // position on the map, 0 to 9
    void SetNodeIndex(int index) { m_nodeIndex = index; }
    int GetDay() const { return m_day; } // of the war, yyyymmdd
    void SetDay(int day) { m_day = day; }
    bool GetWin() const { return m_bWin; } // how the player's attack ended
    void SetWin(bool bWin) { m_bWin = bWin; }
    ArenaUserEntry& GetDeck() { return m_deck; } // the party, loaded before an attack
    void SetDeck(ArenaUserEntry deck) { m_deck = std::move(deck); }

    void VisitFields(DocumentFields& fields);

private:
    std::int64_t m_rating = 0;
    int m_hp = 0;
    int m_doingBattle = 0;
    std::int64_t m_doingBattleTime = 0;
    int m_nodeIndex = 0;
    int m_day = 0;
    bool m_bWin = false;
    ArenaUserEntry m_deck;
};

class GuildWarBattleLogEntry : public PublicProfile
{
public:
    bool GetWin() const { return m_bWin; }
    void SetWin(bool bWin) { m_bWin = bWin; }
    std::int64_t GetTime() const { return m_time; }
    void SetTime(std::int64_t time) { m_time = time; }
    int GetNodeIndex() const { return m_nodeIndex; }
    void SetNodeIndex(int index) { m_nodeIndex = index; }

    void VisitFields(DocumentFields& fields);

private:
    bool m_bWin = false;
    std::int64_t m_time = 0;
    int m_nodeIndex = 0;
};

class GuildWarOpponent
{
public:
    static constexpr int LineCount = 4;
    static constexpr int BonusPerLine = 1000;
    static constexpr int MaxBonus = LineCount * BonusPerLine; // of a day

    void Clear(); // leaves the target of a running attack alone

    const std::string& GetGuildName() const { return m_guildName; } // empty: no war today
    void SetGuildName(std::string name) { m_guildName = std::move(name); }
    int GetMarkIndex() const { return m_markIndex; }
    void SetMarkIndex(int index) { m_markIndex = index; }

    std::vector<GuildWarMember>& GetMembers() { return m_members; }
    const GuildWarMember* GetMemberAt(int position) const;
    bool HasMemberAt(int position) const { return GetMemberAt(position) != nullptr; }
    static std::int64_t GetPositionPoints(int position);
    bool IsLineCleared(int line) const;
    // The ten members with the highest levels become the defenders. The last one fills positions that are left.
    void SetDefenders(std::vector<GuildWarMember> members);

    std::vector<GuildWarBattleLogEntry>& GetBattleLog() { return m_battleLog; } // newest first
    GuildWarMember& GetTarget() { return m_target; }
    void SetTarget(GuildWarMember target) { m_target = std::move(target); }

    // Bonus rating for cleared lines, for each day of the week from Sunday on.
    static constexpr std::array<std::string_view, 7> Weekdays = {"Sunday",   "Monday", "Tuesday", "Wednesday",
                                                                 "Thursday", "Friday", "Saturday"};
    using Bonus = std::array<int, Weekdays.size()>;
    Bonus& GetBonus() { return m_bonus; }
    void UpdateTodayBonus();
    int GetBonusTotal() const;

private:
    std::string m_guildName;
    int m_markIndex = 0;
    std::vector<GuildWarMember> m_members;
    std::vector<GuildWarBattleLogEntry> m_battleLog;
    Bonus m_bonus{};
    GuildWarMember m_target;
};

} // namespace lantern
