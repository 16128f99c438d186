// Whom a guild may fight today, and what it finds there. The world's rules ask the same.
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

// Whether `guild` may find the other one when it looks for somebody to fight.
bool IsValidWarOpponent(DocumentReader& documents, const DocumentReference& guild, const DocumentReference& other,
                        UtcTime now);

// A day's war against a guild, whose strongest members defend it. Empty when nobody is there to fight.
Document BuildWarDay(const Document& enemy, UtcTime now);

} // namespace lantern
