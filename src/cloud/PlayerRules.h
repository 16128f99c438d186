// The part of AccessRules for what belongs to one player: the player's documents, nickname and arena teams.
#pragma once

#include "core/AppTypes.h"
#include "engine/documents/DocumentRules.h"

#include <optional>
#include <span>
#include <string_view>

namespace lantern {

// Removes from `content` what only the player may see.
Refusal CheckUserRead(const AccessContext& context, const DocumentReference& document, Document& content);

// The space of an account grows with its age, so that many new accounts can't fill the disk. All game servers share it.
Refusal CheckAccountSize(const AccessContext& context, std::span<const DocumentChange> changes);

// `changes` are all changes of the transaction, this one included.
Refusal CheckUserWrite(const AccessContext& context, const DocumentChange& change,
                       std::span<const DocumentChange> changes);
Refusal CheckNickNameChange(const AccessContext& context, const DocumentChange& change,
                            std::span<const DocumentChange> changes);
Refusal CheckArenaTeamChange(const AccessContext& context, const DocumentChange& change,
                             std::span<const DocumentChange> changes);

// --- for other rules: the player who makes the request ---

// The server behind an own document's id or collection: "" and "_KOR1" are the first one.
std::optional<ServerType> FindServer(std::string_view suffix);

// One field of the user's own document on that server.
Document ReadOwnUser(const AccessContext& context, ServerType server, const char* field);

// Whether this is the user's nickname on that server. Always true for the default one.
bool IsOwnNickName(const AccessContext& context, ServerType server, std::string_view name);

// Set by operators, and valid on every server.
bool IsBlockedAccount(const AccessContext& context);
bool IsBannedFromChat(const AccessContext& context);

} // namespace lantern
