#include "engine/documents/DocumentSizes.h"

namespace lantern {

void DocumentSizes::LoadIntoCache(const DocumentVersion& version)
{
    const auto cached = m_cache->sizes.Find(version.document);
    if (!cached || cached->change != version.change)
        m_cache->sizes.Set(version.document, {version.change, m_rows.Measure(version.document)});
}

void DocumentSizes::UpdateCache(const DocumentVersion& version)
{
    if (const auto count = m_counts.find(version.document); count != m_counts.end() && count->second.before)
        m_cache->sizes.Set(version.document, {version.change, *count->second.before + count->second.growth});
}

void DocumentSizes::StartFromCache(const DocumentVersion& version)
{
    if (const auto cached = m_cache->sizes.Find(version.document); cached && cached->change == version.change)
        m_counts[version.document].before = cached->bytes;
}

DocumentSizes::Size DocumentSizes::Get(int64_t document)
{
    Count& count = m_counts[document];
    if (!count.before)
        count.before = m_rows.Measure(document) - count.growth;
    return {static_cast<size_t>(*count.before), static_cast<size_t>(*count.before + count.growth)};
}

} // namespace lantern
