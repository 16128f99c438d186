// Access rules of the shared documents. They run in the process that opens the database: the server, or the game itself
// offline. Every read and write of a client is checked; operators and maintenance bypass the rules. They need the
// tables, for reserved names, and take the time from the request only.
//
// The table in AccessRules.cpp has a row for each collection: its size limits, its schema and the functions that check
// reads and writes, which are in PlayerRules, ChatRules and GuildRules.
#pragma once

#include "cloud/PlayerRules.h"
#include "engine/documents/DocumentRules.h"

namespace lantern {

class AccessRules : public DocumentRules
{
public:
    Refusal CheckRead(const AccessContext& context, const DocumentReference& document,
                      Document& content) const override;
    Refusal CheckQuery(const AccessContext& context, DocumentQuery& query) const override;
    bool IsAccountBlocked(const AccessContext& context) const override { return IsBlockedAccount(context); }
    Refusal CheckSize(const DocumentReference& document, size_t bytes) const override;
    Refusal CheckFields(const DocumentReference& document, const Document& fields) const override;
    Refusal CheckWrite(const AccessContext& context, std::span<const DocumentChange> changes) const override;
};

} // namespace lantern
