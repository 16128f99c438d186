// Who may read and write what in the shared documents. Every read and write of a game passes here; operators and the
// world's own work don't. A server that keeps the documents one day asks the same rules.
//
// The table in AccessRules.cpp has a line for each collection. Guilds, where many players write one document, have a
// file of their own.
#pragma once

#include "engine/documents/DocumentRules.h"

namespace lantern {

class AccessRules : public DocumentRules
{
public:
    Refusal CheckRead(const DocumentRequest& request, const DocumentReference& document,
                      Document& content) const override;
    Refusal CheckWrite(const DocumentRequest& request, std::span<const DocumentChange> changes) const override;
};

} // namespace lantern
