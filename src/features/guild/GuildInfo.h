// A guild as its document describes it: mark, level, members and their weekly ratings.
#pragma once

#include "core/constants/Social.h"
#include "core/FeatureTypes.h"
#include "player/shared/DocumentFields.h"
#include "player/shared/PublicProfile.h"

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace lantern {

class GuildMember : public PublicProfile
{
public:
    int GetAttendDate() const { return m_attendDate; } // yyyymmdd
    void SetAttendDate(int date) { m_attendDate = date; }
    std::int64_t GetRefreshTime() const { return m_refreshTime; } // server second at which the player was last seen
    void SetRefreshTime(std::int64_t time) { m_refreshTime = time; }
    GuildGrade GetMemberGradeType() const { return m_eGrade; }
    void SetMemberGradeType(GuildGrade grade) { m_eGrade = grade; }
    GuildJoinState GetJoinState() const { return m_eJoinState; }
    void SetJoinState(GuildJoinState state) { m_eJoinState = state; }
    bool IsJoined() const { return m_eJoinState == GuildJoinState::JOINED; } // not only a request

    // At the end of a week, this week's rating becomes last week's.
    std::int64_t GetRatingThisWeek() const { return GetRating(0, 0); }
    void SetRatingThisWeek(std::int64_t rating);
    std::int64_t GetRatingLastWeek() const { return GetRating(1, 0); }
    std::int64_t GetRatingTwoWeeksAgo() const { return GetRating(2, -1); } // -1: missing in the document

    // As a member's map in the guild's document. Ratings have the key of their week.
    void VisitFields(DocumentFields& fields);

private:
    std::int64_t GetRating(int weeksAgo, std::int64_t missing) const;

    int m_attendDate = 0;
    std::int64_t m_refreshTime = 0;
    GuildGrade m_eGrade = GuildGrade::NORMAL;
    GuildJoinState m_eJoinState = GuildJoinState::NOT_JOIN;
    std::map<int, std::int64_t> m_ratings; // by the week's key
};

// Names of the fields in guild documents. They are stored and can't change.
namespace GuildField {
inline constexpr const char* Data = "GuildData"; // a map with:
inline constexpr const char* Name = "GuildName";
inline constexpr const char* LowerName = "GuildNameLower";
inline constexpr const char* Desc = "GuildDesc";
inline constexpr const char* MarkIndex = "MarkIndex";
inline constexpr const char* JoinType = "JoinType";
inline constexpr const char* Level = "Level";
inline constexpr const char* Exp = "EXP";
inline constexpr const char* FreeSlots = "EmptyMemberCount";
inline constexpr const char* LastVisit = "RefreshTime"; // members have it, too

inline constexpr const char* Members = "GuildMember"; // a map of members by their keys, with PublicProfile and:
inline constexpr const char* Grade = "MemberGradeType";
inline constexpr const char* JoinState = "JoinState";
inline constexpr const char* JoinedAfter = "JoinedAfter";

inline constexpr const char* War = "GuildWar1";
inline constexpr const char* Rating = "Rating"; // in the map that GetRatingKey names
} // namespace GuildField

// Path of a field in "GuildData", for queries.
std::string GetGuildDataPath(std::string_view field);
// Key of a week's rating, for the guild and for each member.
std::string GetRatingKey(int week);
bool IsRatingKey(std::string_view key);

class GuildInfo
{
public:
    static constexpr int NameLimit = 12; // in units of UTF-16
    static constexpr int DescLimit = 100;

    const std::string& GetGuildName() const { return m_name; }
    void SetGuildName(std::string name) { m_name = std::move(name); }
    const std::string& GetGuildDesc() const { return m_desc; }
    void SetGuildDesc(std::string desc) { m_desc = std::move(desc); }
    int GetMarkIndex() const { return m_markIndex; }
    void SetMarkIndex(int index) { m_markIndex = index; }
    GuildJoinType GetJoinType() const { return m_eJoinType; }
    void SetJoinType(GuildJoinType type) { m_eJoinType = type; }

    std::int64_t GetLevel() const { return m_level; }
    std::int64_t GetExp() const { return m_exp; }
    void AddExp(std::int64_t exp);                                           // raises the level
    std::int64_t TakeUnsavedExp() { return std::exchange(m_unsavedExp, 0); } // earned, but not in the document yet
    void RestoreUnsavedExp(std::int64_t exp) { m_unsavedExp += exp; }        // when saving failed
    std::int64_t GetRequiredExp() const { return m_level * GameConstants::GuildExpStep; }
    int GetMaxMembers() const { return GetMaxMembers(m_level); }
    static constexpr int GetMaxMembers(std::int64_t level) { return static_cast<int>(level / 2) + 5; }

    std::vector<GuildMember>& GetMembers() { return m_members; }
    const std::vector<GuildMember>& GetMembers() const { return m_members; }
    GuildMember* FindMember(const std::string& memberKey);
    const GuildMember* FindMember(const std::string& memberKey) const;
    int CountJoinedMembers() const;
    int CountApprovalWaiting() const;
    static constexpr int MaxApplicants = 50;
    bool CanBeJoined() const; // as members or applicants
    void SortMembersByWeeklyRating();

    std::int64_t GetRatingThisWeek() const { return m_ratingThisWeek; } // as stored; -1: missing
    std::int64_t GetRatingLastWeek() const { return m_ratingLastWeek; }
    std::int64_t GetRatingTwoWeeksAgo() const { return m_ratingTwoWeeksAgo; }
    void SetRatingTwoWeeksAgo(std::int64_t rating) { m_ratingTwoWeeksAgo = rating; }
    // Of the members, without what the war adds.
    std::int64_t SumRatingThisWeek() const { return SumRatings(&GuildMember::GetRatingThisWeek); }
    std::int64_t GetTotalRating() const { return SumRatings(&GuildMember::GetRatingLastWeek); }
    int GetParticipantCount() const; // members with points last week

    // Crystals for last week's rank, for all members and for one of them.
    int GetRankingRewardPool(int rank) const;
    int GetRankingReward(const GuildMember& member, int rank) const;

    // Reads the whole document. Incomplete members are skipped; an incomplete guild has no name.
    void Load(const Document& document);

private:
    void SetExp(std::int64_t exp);
    std::int64_t SumRatings(std::int64_t (GuildMember::*getRating)() const) const;

    std::string m_name;
    std::string m_desc;
    int m_markIndex = 0;
    GuildJoinType m_eJoinType = GuildJoinType::FREE;
    std::int64_t m_level = 1;
    std::int64_t m_exp = 0;
    std::int64_t m_unsavedExp = 0;
    std::vector<GuildMember> m_members;
    std::int64_t m_ratingThisWeek = -1;
    std::int64_t m_ratingLastWeek = -1;
    std::int64_t m_ratingTwoWeeksAgo = -1;
};

} // namespace lantern
