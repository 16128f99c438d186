// What a guild's document says of its members, one by one and all together. Games reckon by it what they write, and the
// rules what has to stand there.
#pragma once

#include "core/FeatureTypes.h"
#include "engine/device/Clock.h"
#include "engine/documents/DocumentTransaction.h"

#include <cstdint>
#include <optional>
#include <string>

namespace lantern {

const Document& AsMap(const Value* value); // an empty one for all else
std::int64_t GetWhole(const Value* value, std::int64_t otherwise = 0);

// --- a member's entry ---

GuildGrade GetGrade(const Document& member);
bool IsJoined(const Document& member);
bool IsMaster(const Document& member);
std::int64_t GetLastVisit(const Document& member);
std::int64_t GetJoinedAfter(const Document& member); // 0 for founders, and for who came before anybody bore one
std::int64_t GetWeeklyRating(const Document& member, int week);

// --- the guild ---

int CountMasters(const Document& members);
int CountOpenPlaces(const Document& guild);
// Of all members together, with what the war adds.
std::int64_t SumGuildRating(const Document& guild, int week);

// The second in which somebody of the guild was there last. Who comes in bears it as "JoinedAfter": whether he was a
// member when the master was there last can be told by it, and no clock has to be believed for it.
std::int64_t FindLastVisit(const Document& guild);

// Once the master has been away for a week, any member may pass the guild on, to one who was a member already when the
// master was there last: to the one who does most for it this week among those who did something last week, too, and of
// equal ones to the first by key.
struct MasterSuccession
{
    std::string master;
    std::string successor;
};
std::optional<MasterSuccession> FindMasterSuccession(DocumentReader& documents, const Document& guild, UtcTime now);

} // namespace lantern
