// The sizes of stored documents, in bytes. Most were last written by this process, which updates the sizes that it
// remembers instead of measuring again.
#pragma once

#include "engine/documents/DocumentRows.h"
#include "engine/documents/WorldCache.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <unordered_map>
#include <utility>

namespace lantern {

class DocumentSizes
{
public:
    DocumentSizes(DocumentRows& rows, std::shared_ptr<WorldCache> cache) : m_rows(rows), m_cache(std::move(cache)) {}

    void Learn(const DocumentVersion& version); // measures it, unless it is remembered
    void Remember(const DocumentVersion& version);

    // What the running transaction counts.
    void Begin() { m_counted.clear(); }
    void CountFrom(const DocumentVersion& version); // where it is remembered
    void CountFromNothing(int64_t document) { m_counted[document].before = 0; }
    void Grow(int64_t document, int64_t bytes) { m_counted[document].growth += bytes; }
    void Forget(int64_t document) { m_counted.erase(document); } // to be measured again
    struct Size
    {
        size_t before = 0; // the transaction
        size_t now = 0;
    };
    Size Get(int64_t document);

private:
    struct Count
    {
        std::optional<int64_t> before; // none: not measured yet
        int64_t growth = 0;
    };

    DocumentRows& m_rows;
    const std::shared_ptr<WorldCache> m_cache;
    std::unordered_map<int64_t, Count> m_counted;
};

} // namespace lantern
