// Who may change what in a guild's document.
#pragma once

#include "engine/documents/DocumentRules.h"

#include <string_view>

namespace lantern {

// `changes` is all that happens together with this change.
Refusal CheckGuildChange(const DocumentRequest& request, const DocumentChange& change,
                         std::span<const DocumentChange> changes);
Refusal CheckGuildNameChange(const DocumentRequest& request, const DocumentChange& change,
                             std::span<const DocumentChange> changes);

bool IsGuildMember(const DocumentRequest& request, std::string_view guildName);

} // namespace lantern
