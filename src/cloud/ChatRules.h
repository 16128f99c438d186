// The part of AccessRules for the chat's channels.
#pragma once

#include "engine/documents/DocumentRules.h"

#include <span>
#include <string>
#include <string_view>

namespace lantern {

// The channel of a guild, which is removed with the guild.
std::string GetGuildChannel(std::string_view guildName);

Refusal CheckChatRead(const AccessContext& context, const DocumentReference& document, Document& /*content*/);
// `changes` are all changes of the transaction, this one included.
Refusal CheckChatWrite(const AccessContext& context, const DocumentChange& change,
                       std::span<const DocumentChange> changes);

} // namespace lantern
