// Access rules of a guild's document: who may change what, and what its numbers must be.
#pragma once

#include "core/AppTypes.h"
#include "engine/documents/DocumentRules.h"

#include <span>
#include <string>
#include <string_view>

namespace lantern {

// `changes` is all that happens together with this change.
Refusal CheckGuildChange(const AccessContext& context, const DocumentChange& change,
                         std::span<const DocumentChange> changes);
Refusal CheckGuildNameChange(const AccessContext& context, const DocumentChange& change,
                             std::span<const DocumentChange> changes);

bool IsGuildMember(const AccessContext& context, std::string_view guildName);
// The same for one server; requests to join count, too.
bool IsInGuild(const AccessContext& context, std::string_view guildName, ServerType server);
// Whether the guild is founded or dissolved by these changes.
bool IsGuildCreatedOrRemoved(std::span<const DocumentChange> changes, std::string_view guildName);

} // namespace lantern
