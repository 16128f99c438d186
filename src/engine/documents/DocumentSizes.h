// The sizes of stored documents, in bytes. Most were last written by this process, which updates the sizes that it
// remembers instead of measuring again.
#pragma once

#include "engine/documents/DocumentRows.h"
#include "engine/documents/WorldCache.h"

#include <cstdint>
#include <memory>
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
    void CountFromNothing(int64_t document) { m_counted[document] = 0; }
    void Grow(int64_t document, int64_t bytes);
    void Forget(int64_t document) { m_counted.erase(document); } // to be measured again
    size_t Get(int64_t document);

private:
    DocumentRows& m_rows;
    const std::shared_ptr<WorldCache> m_cache;
    std::unordered_map<int64_t, int64_t> m_counted;
};

} // namespace lantern
