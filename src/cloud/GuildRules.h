// The part of AccessRules for guild documents: the role that each field requires, and its valid values.
#pragma once

#include "core/AppTypes.h"
#include "engine/documents/DocumentRules.h"

#include <span>
#include <string>
#include <string_view>

namespace lantern {

// `changes` are all changes of the transaction, this one included.
Refusal CheckGuildChange(const AccessContext& context, const DocumentChange& change,
                         std::span<const DocumentChange> changes);
Refusal CheckGuildNameChange(const AccessContext& context, const DocumentChange& change,
                             std::span<const DocumentChange> changes);

bool IsGuildMember(const AccessContext& context, std::string_view guildName);
// Whether the player has an entry for this server there, which may also be a request to join.
bool IsInGuild(const AccessContext& context, std::string_view guildName, ServerType server);
// Whether the guild is founded or dissolved by these changes.
bool IsGuildCreatedOrRemoved(std::span<const DocumentChange> changes, std::string_view guildName);

} // namespace lantern
