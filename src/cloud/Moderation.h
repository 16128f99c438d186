// What operators do about players who break the rules: blocked accounts and chat bans, both valid on every server.
#pragma once

#include "engine/documents/DocumentTransaction.h"

#include <string>
#include <vector>

namespace lantern {

// One of these fields in the player's own documents blocks the account. The second, or the value false, does it without
// a message.
inline const std::vector<std::string> BlockFields{"Block", "block"};
inline const std::string ChatBanField = "ChatBlockTime"; // the last day of the ban

bool HasBlockField(const Document& user);

// These return false if the player has no saved data.
//
// A blocked player can't sign in, has no rank, and is no arena opponent. Everything returns when the block ends.
bool SetBlocked(DocumentTransaction& documents, const std::string& userId, bool bBlocked);
bool SetChatBan(DocumentTransaction& documents, const std::string& userId, int lastDay); // 0 lifts it

} // namespace lantern
