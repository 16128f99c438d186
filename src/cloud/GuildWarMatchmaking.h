// Matchmaking of guild wars, for clients and for the access rules.
#pragma once

#include "engine/device/Clock.h"
#include "engine/documents/DocumentTransaction.h"

#include <cstdint>
#include <string>

namespace lantern {

// The search for opponents begins with ratings that differ by up to `RatingStep`, and widens by that, up to
// `MaxRatingSteps` times, until it has found `EnoughCandidates` guilds.
namespace GuildWarMatchmaking {

constexpr std::int64_t RatingStep = 10000;
constexpr int MaxRatingSteps = 30;
constexpr std::size_t EnoughCandidates = 6;

int GetRatingWeek(UtcTime now); // the week whose rating counts now: 0 is this one, 1 the last one
DocumentQuery MakeQuery(std::string collection, std::int64_t rating, std::int64_t gap, UtcTime now);

} // namespace GuildWarMatchmaking

// Whether the search for an opponent of `guild` can return `other`.
bool IsValidWarOpponent(DocumentReader& documents, const DocumentReference& guild, const DocumentReference& other,
                        UtcTime now);

// The map of a day's war against this guild, whose strongest members defend it. Empty when it has no members.
Document BuildWarDay(const Document& enemy, UtcTime now);

} // namespace lantern
