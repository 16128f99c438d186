// Sizes of stored documents in bytes, before and after a transaction's changes. The access rules limit them. They
// are cached: most documents were last written by this process, which then knows their new size without a query.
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

    void LoadIntoCache(const DocumentVersion& version); // measures the document unless it is cached
    void UpdateCache(const DocumentVersion& version);   // after the commit

    // In the running transaction: Begin, then StartFromCache or StartFromZero for each changed document, then Grow.
    void Begin() { m_counts.clear(); }
    void StartFromCache(const DocumentVersion& version); // does nothing if it isn't cached
    void StartFromZero(int64_t document) { m_counts[document].before = 0; }
    void Grow(int64_t document, int64_t bytes) { m_counts[document].growth += bytes; }
    void Invalidate(int64_t document) { m_counts.erase(document); } // it is measured again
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
    std::unordered_map<int64_t, Count> m_counts;
};

} // namespace lantern
