// Who may read and write what in the shared documents. Every read and write of a game passes here, whoever made that
// game; operators and the world's own work don't. A server that keeps the documents asks the same rules. They need the
// tables (reserved names stand there) and know no other time than the request's.
//
// The table in AccessRules.cpp has a line for each collection: its sizes, its shape and its rules. What a line names
// stands in PlayerRules, ChatRules and GuildRules.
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
    bool IsAccountClosed(const AccessContext& context) const override { return IsClosedAccount(context); }
    Refusal CheckSize(const DocumentReference& document, size_t bytes) const override;
    Refusal CheckFields(const DocumentReference& document, const Document& fields) const override;
    Refusal CheckWrite(const AccessContext& context, std::span<const DocumentChange> changes) const override;
};

} // namespace lantern
