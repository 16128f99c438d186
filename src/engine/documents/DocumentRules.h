// Who may read and write which documents. The store asks before it shows anything, and once more before a transaction
// becomes real: rules judge what would change, however it was written.
#pragma once

#include "engine/device/Clock.h"
#include "engine/documents/DocumentTransaction.h"

#include <optional>
#include <span>
#include <string>

namespace lantern {

// What a transaction did to one document. Fields that it left as they were are not in here.
struct DocumentChange
{
    DocumentReference document;
    bool existed = false;
    bool exists = false;
    Document before; // the changed top-level fields as they were
    Document after;  // and as they are now
};

// Who asks, when, and a look at all documents as they stand now, changes included.
struct DocumentRequest
{
    std::string user; // empty before sign-in
    UtcTime now;
    DocumentReader& documents;
};

// Why something is refused; none when it is allowed.
using Refusal = std::optional<std::string>;

class DocumentRules
{
public:
    virtual ~DocumentRules() = default;

    // Takes out of `content` what this user may not see.
    virtual Refusal CheckRead(const DocumentRequest& request, const DocumentReference& document,
                              Document& content) const = 0;
    virtual Refusal CheckWrite(const DocumentRequest& request, std::span<const DocumentChange> changes) const = 0;
};

} // namespace lantern
