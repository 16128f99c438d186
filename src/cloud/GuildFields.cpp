#include "cloud/GuildFields.h"

#include "cloud/Collections.h"
#include "cloud/WorldClock.h"
#include "core/constants/Social.h"
#include "core/GameDate.h"
#include "features/guild/GuildInfo.h"
#include "features/guild/GuildWarOpponent.h"

#include <algorithm>
#include <utility>

namespace lantern {

GuildGrade GetGrade(const Document& member)
{
    return static_cast<GuildGrade>(member.Get<std::int64_t>(GuildField::Grade, ToInt(GuildGrade::NORMAL)));
}

bool IsJoined(const Document& member)
{
    return member.Get<std::int64_t>(GuildField::JoinState, 0) == ToInt(GuildJoinState::JOINED);
}

std::int64_t GetLastVisit(const Document& member)
{
    return member.Get<std::int64_t>(GuildField::LastVisit, 0);
}

std::int64_t GetJoinedAfter(const Document& member)
{
    return member.Get<std::int64_t>(GuildField::JoinedAfter, 0);
}

bool IsMaster(const Document& member)
{
    return IsJoined(member) && GetGrade(member) == GuildGrade::MASTER;
}

const Document& AsMap(const Value* value)
{
    static const Document empty;
    const Document* map = value ? value->As<Document>() : nullptr;
    return map ? *map : empty;
}

std::int64_t GetWeeklyRating(const Document& member, int week)
{
    return std::clamp<std::int64_t>(member.Get<std::int64_t>(GetRatingKey(week), 0), 0,
                                    GameConstants::GuildWeeklyRatingLimit);
}

Document DescribeNewGuild(std::string_view name, std::string_view desc, std::int64_t markIndex, GuildJoinType joinType)
{
    return {{GuildField::Name, name},
            {GuildField::LowerName, LowerName(name)},
            {GuildField::Desc, desc},
            {GuildField::MarkIndex, markIndex},
            {GuildField::JoinType, ToInt(joinType)},
            {"CreateTime", GameUtil::GetServerDateKey()}};
}

const Document& GetMembers(const Document& guild)
{
    return guild.GetMap(GuildField::Members);
}

const Document& GetMember(const Document& guild, std::string_view memberKey)
{
    return GetMembers(guild).GetMap(memberKey);
}

GuildJoinType GetJoinType(const Document& guild)
{
    return static_cast<GuildJoinType>(guild.GetMap(GuildField::Data).Get<std::int64_t>(GuildField::JoinType, 0));
}

std::int64_t GetLevel(const Document& guild)
{
    return guild.GetMap(GuildField::Data).Get<std::int64_t>(GuildField::Level, 1);
}

int CountMasters(const Document& guild)
{
    return static_cast<int>(std::ranges::count_if(
        GetMembers(guild), [](const Document::Field& entry) { return IsMaster(AsMap(&entry.value)); }));
}

std::int64_t GetInteger(const Value* value, std::int64_t fallback)
{
    const auto* number = value ? value->As<std::int64_t>() : nullptr;
    return number ? *number : fallback;
}

int CountFreeSlots(const Document& guild)
{
    GuildInfo info;
    info.Load(guild);
    return info.GetMaxMembers() - info.CountJoinedMembers();
}

std::int64_t SumGuildRating(const Document& guild, int week)
{
    std::int64_t sum = 0;
    for (const auto& [key, entry] : GetMembers(guild))
        if (IsJoined(AsMap(&entry)))
            sum += GetWeeklyRating(AsMap(&entry), week);
    for (const auto& [day, bonus] : guild.GetMap(GuildField::War).GetMap(GetWarBonusKey(week)))
        sum += std::clamp<std::int64_t>(GetInteger(&bonus), 0, GuildWarOpponent::MaxBonus);
    return sum;
}

std::int64_t FindLastVisit(const Document& guild)
{
    std::int64_t last = 0;
    for (const auto& [key, entry] : GetMembers(guild))
        last = std::max(last, GetLastVisit(AsMap(&entry)));
    return last;
}

std::optional<MasterSuccession> FindMasterSuccession(DocumentReader& documents, const Document& guild, UtcTime now)
{
    const Document& members = GetMembers(guild);
    MasterSuccession succession;
    std::int64_t masterVisit = 0;
    for (const auto& [key, entry] : members)
        if (IsMaster(AsMap(&entry))) {
            succession.master = key;
            masterVisit = std::max(masterVisit, GetLastVisit(AsMap(&entry)));
        }
    if (succession.master.empty() ||
        GameUtil::GetServerTimeSeconds(now) - masterVisit + 1 < GameConstants::MasterAbsenceSeconds)
        return std::nullopt;

    std::pair highest(false, std::int64_t{-1});
    for (const auto& [key, entry] : members) {
        const Document& member = AsMap(&entry);
        if (IsJoined(member) && !IsMaster(member) && GetJoinedAfter(member) < masterVisit) {
            const std::pair merit(GetWeeklyRating(member, GameUtil::GetWeekKey(1, now)) > 0,
                                  GetWeeklyRating(member, GameUtil::GetWeekKey(0, now)));
            if (merit > highest) {
                highest = merit;
                succession.successor = key;
            }
        }
    }
    if (succession.successor.empty() || !IsClockTrusted(documents, now))
        return std::nullopt;
    return succession;
}

} // namespace lantern
