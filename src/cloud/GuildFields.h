// Accessors for the fields of guild documents, and values derived from them. Clients use these for what they write, and
// the access rules to check it.
#pragma once

#include "core/FeatureTypes.h"
#include "engine/device/Clock.h"
#include "engine/documents/DocumentTransaction.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace lantern {

const Document& AsMap(const Value* value); // empty if it isn't a map
std::int64_t GetInteger(const Value* value, std::int64_t fallback = 0);

// --- a member's entry ---

GuildGrade GetGrade(const Document& member);
bool IsJoined(const Document& member);
bool IsMaster(const Document& member);
std::int64_t GetLastVisit(const Document& member);
// The guild's latest visit when the member joined, see FindLastVisit. 0 for founders and members from older versions.
std::int64_t GetJoinedAfter(const Document& member);
std::int64_t GetWeeklyRating(const Document& member, int week);

// --- the guild ---

// The fields of GuildField::Data that describe a new guild.
Document DescribeNewGuild(std::string_view name, std::string_view desc, std::int64_t markIndex, GuildJoinType joinType);
const Document& GetMembers(const Document& guild);
const Document& GetMember(const Document& guild, std::string_view memberKey); // empty if there is none
GuildJoinType GetJoinType(const Document& guild);
std::int64_t GetLevel(const Document& guild);
int CountMasters(const Document& guild);
int CountFreeSlots(const Document& guild); // for members
// The ratings of all members and the war bonus.
std::int64_t SumGuildRating(const Document& guild, int week);

// The latest visit in the guild, in server seconds. A new member stores it as "JoinedAfter": compared with the master's
// last visit, it tells who joined while the master was away, without trusting any client's clock.
std::int64_t FindLastVisit(const Document& guild);

// Who replaces a master that has been absent for a week: among members who had joined before the master's last visit,
// those with points last week come first, then the most points this week, then the first key. None while the world's
// clock isn't trusted.
struct MasterSuccession
{
    std::string master;
    std::string successor;
};
std::optional<MasterSuccession> FindMasterSuccession(DocumentReader& documents, const Document& guild, UtcTime now);

} // namespace lantern
