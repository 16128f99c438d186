#include "features/guild/GuildInfo.h"

#include "core/constants/Social.h"
#include "core/GameDate.h"
#include "core/LogUtil.h"
#include "player/shared/StableSort.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {

// Crystals for each participant, by the guild's rank.
constexpr int RankRewards[][2] = {{1, 30000},  {2, 27000},  {3, 24000},  {10, 21000},
                                  {20, 18000}, {40, 15000}, {60, 12000}, {100, 9000}};
constexpr int DefaultReward = 5000; // for other ranks
constexpr int MasterReward = 1000;  // for each participant

constexpr const char* RatingPrefix = "Rating_";

constexpr int MaxLevels = 500; // far above what can be reached

std::int64_t ReadGuildRating(const Document& guild, int week)
{
    constexpr std::int64_t MaxRating = 1'000'000'000'000; // other players' clients write it, and sums use it
    return std::clamp<std::int64_t>(guild.GetMap(GetRatingKey(week)).Get<std::int64_t>(GuildField::Rating, -1), -1,
                                    MaxRating);
}

} // namespace

std::string GetGuildDataPath(std::string_view field)
{
    return std::string(GuildField::Data) + "." + std::string(field);
}

std::string GetRatingKey(int week)
{
    return RatingPrefix + std::to_string(week);
}

bool IsRatingKey(std::string_view key)
{
    return key.starts_with(RatingPrefix);
}

// --- a member ---

void GuildMember::VisitFields(DocumentFields& fields)
{
    PublicProfile::VisitFields(fields);
    fields.Optional("StageBest", m_stageBest);
    fields.Required("AttendDate", m_attendDate);
    fields.Required(GuildField::LastVisit, m_refreshTime);
    fields.Required(GuildField::Grade, m_eGrade);
    fields.Required(GuildField::JoinState, m_eJoinState);
    for (const int weeksAgo : {0, 1, 2}) {
        const int week = GameUtil::GetWeekKey(weeksAgo);
        fields.Optional(GetRatingKey(week), GetRating(weeksAgo, 0),
                        [this, week](std::int64_t rating) { m_ratings[week] = rating; });
        if (fields.IsWriting()) // the other weeks are over
            return;
    }
}

std::int64_t GuildMember::GetRating(int weeksAgo, std::int64_t missing) const
{
    const auto rating = m_ratings.find(GameUtil::GetWeekKey(weeksAgo));
    return rating != m_ratings.end() ? rating->second : missing;
}

void GuildMember::SetRatingThisWeek(std::int64_t rating)
{
    m_ratings[GameUtil::GetWeekKey(0)] = rating;
}

// --- the guild ---

void GuildInfo::AddExp(std::int64_t exp)
{
    m_unsavedExp += exp;
    SetExp(m_exp + exp);
}

void GuildInfo::SetExp(std::int64_t exp)
{
    m_exp = m_level >= GameConstants::GuildLevelLimit ? 0 : exp;
    for (int level = 0; level < MaxLevels && m_exp >= GetRequiredExp(); ++level) {
        m_exp -= GetRequiredExp();
        ++m_level;
    }
}

GuildMember* GuildInfo::FindMember(const std::string& memberKey)
{
    const auto found = std::ranges::find(m_members, memberKey, &GuildMember::GetMemberKey);
    return found != m_members.end() ? &*found : nullptr;
}

const GuildMember* GuildInfo::FindMember(const std::string& memberKey) const
{
    return const_cast<GuildInfo*>(this)->FindMember(memberKey);
}

int GuildInfo::CountJoinedMembers() const
{
    return static_cast<int>(std::ranges::count_if(m_members, &GuildMember::IsJoined));
}

int GuildInfo::CountApprovalWaiting() const
{
    return static_cast<int>(
        std::ranges::count(m_members, GuildJoinState::APPROVAL_WAITING, &GuildMember::GetJoinState));
}

bool GuildInfo::CanBeJoined() const
{
    const bool bWaits = m_eJoinType == GuildJoinType::APPROVAL;
    return CountJoinedMembers() < GetMaxMembers() && (!bWaits || CountApprovalWaiting() < MaxApplicants);
}

void GuildInfo::SortMembersByWeeklyRating()
{
    StableSort(m_members, [](const GuildMember& one, const GuildMember& other) {
        return one.GetRatingThisWeek() > other.GetRatingThisWeek();
    });
}

std::int64_t GuildInfo::SumRatings(std::int64_t (GuildMember::*getRating)() const) const
{
    std::int64_t sum = 0;
    for (const GuildMember& member : m_members)
        if (member.IsJoined())
            sum += (member.*getRating)();
    return sum;
}

int GuildInfo::GetParticipantCount() const
{
    return static_cast<int>(std::ranges::count_if(
        m_members, [](const GuildMember& member) { return member.IsJoined() && member.GetRatingLastWeek() > 0; }));
}

int GuildInfo::GetRankingRewardPool(int rank) const
{
    const auto row = std::ranges::find_if(RankRewards, [rank](const auto& row) { return rank <= row[0]; });
    const bool bListed = rank > 0 && row != std::end(RankRewards);
    return (bListed ? (*row)[1] : DefaultReward) * GetParticipantCount();
}

int GuildInfo::GetRankingReward(const GuildMember& member, int rank) const
{
    float share = 0; // single precision, and halves to the even neighbour: players compare numbers
    if (const std::int64_t total = GetTotalRating(); total > 0)
        share = static_cast<float>(member.GetRatingLastWeek()) / static_cast<float>(total) *
                static_cast<float>(GetRankingRewardPool(rank));
    const int extra = member.GetMemberGradeType() == GuildGrade::MASTER ? MasterReward * GetParticipantCount() : 0;
    return static_cast<int>(std::nearbyint(share)) + extra;
}

void GuildInfo::Load(const Document& document)
{
    *this = {};
    const Document& data = document.GetMap(GuildField::Data);
    m_name = data.Get<std::string>(GuildField::Name, "");
    if (m_name.empty())
        return;
    m_desc = data.Get<std::string>(GuildField::Desc, "");
    m_markIndex = static_cast<int>(data.Get<std::int64_t>(GuildField::MarkIndex, 0));
    m_eJoinType = static_cast<GuildJoinType>(data.Get<std::int64_t>(GuildField::JoinType, 0));
    m_level = std::clamp<std::int64_t>(data.Get<std::int64_t>(GuildField::Level, 1), 1, MaxLevels);
    SetExp(std::clamp<std::int64_t>(data.Get<std::int64_t>(GuildField::Exp, 0), 0, MaxLevels * GetRequiredExp()));
    m_ratingThisWeek = ReadGuildRating(document, GameUtil::GetWeekKey(0));
    m_ratingLastWeek = ReadGuildRating(document, GameUtil::GetWeekKey(1));
    m_ratingTwoWeeksAgo = ReadGuildRating(document, GameUtil::GetWeekKey(2));

    for (const auto& [key, value] : document.GetMap(GuildField::Members)) {
        const Document* entry = value.As<Document>();
        if (!entry)
            continue;
        try {
            GuildMember member;
            DocumentFields fields = DocumentFields::Loader(*entry);
            member.VisitFields(fields);
            m_members.push_back(std::move(member));
        } catch (const DocumentError& error) {
            LogUtil::Log("Skipped invalid guild member {}: {}", key, error.what());
        }
    }
}

} // namespace lantern
