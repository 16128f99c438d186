// Matchmaking of guild wars, for clients and for the access rules.
#pragma once

#include "engine/device/Clock.h"
#include "engine/documents/DocumentTransaction.h"

#include <cstdint>
#include <string>

namespace lantern {

// The search covers `RatingStep` points on both sides and widens by as much, up to `MaxRatingSteps` times, until it has
// found `EnoughCandidates` guilds.
namespace GuildWarMatchmaking {

constexpr std::int64_t RatingStep = 10000;
constexpr int MaxRatingSteps = 30;
constexpr std::size_t EnoughCandidates = 6;

int GetRatingWeek(UtcTime now); // how many weeks ago the rating was won that counts now
DocumentQuery MakeQuery(std::string collection, std::int64_t rating, std::int64_t gap, UtcTime now);

} // namespace GuildWarMatchmaking

// Whether the search for an opponent of `guild` can find the other one.
bool IsValidWarOpponent(DocumentReader& documents, const DocumentReference& guild, const DocumentReference& other,
                        UtcTime now);

// A day's war against a guild, whose strongest members defend it. Empty when it has no defenders.
Document BuildWarDay(const Document& enemy, UtcTime now);

} // namespace lantern
