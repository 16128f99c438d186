// Who may change what in a guild's document, and what its numbers must be. The games of honest players reckon them by
// the same functions.
#pragma once

#include "core/AppTypes.h"
#include "engine/documents/DocumentRules.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace lantern {

// `changes` is all that happens together with this change.
Refusal CheckGuildChange(const DocumentRequest& request, const DocumentChange& change,
                         std::span<const DocumentChange> changes);
Refusal CheckGuildNameChange(const DocumentRequest& request, const DocumentChange& change,
                             std::span<const DocumentChange> changes);

bool IsGuildMember(const DocumentRequest& request, std::string_view guildName);
// The same for one server, and for those who only asked for a place, too.
bool IsInGuild(const DocumentRequest& request, std::string_view guildName, ServerType server);
// Whether the guild is founded or dissolved by these changes.
bool ComesOrGoes(std::span<const DocumentChange> changes, std::string_view guildName);

// --- what a guild's document says ---

int CountOpenPlaces(const Document& guild);
// Of all members together, with what the war adds.
std::int64_t SumGuildRating(const Document& guild, int week);

// The second in which somebody of the guild was there last. Who comes in bears it as "JoinedAfter": whether he was a
// member when the master was there last can be told by it, and no clock has to be believed for it.
std::int64_t FindLastVisit(const Document& guild);

// Once the master has been away for a week, any member may pass the guild on, to one who was a member already when the
// master was there last: to the one who does most for it this week among those who did something last week, too, and of
// equal ones to the first by key.
struct HandOver
{
    std::string master;
    std::string heir;
};
std::optional<HandOver> FindHandOver(DocumentReader& documents, const Document& guild, UtcTime now);

} // namespace lantern
