#include "engine/documents/DocumentSizes.h"

namespace lantern {

void DocumentSizes::Learn(const DocumentVersion& version)
{
    const auto known = m_cache->sizes.Find(version.document);
    if (!known || known->change != version.change)
        m_cache->sizes.Keep(version.document, {version.change, m_rows.Measure(version.document)});
}

void DocumentSizes::Remember(const DocumentVersion& version)
{
    if (const auto size = m_counted.find(version.document); size != m_counted.end())
        m_cache->sizes.Keep(version.document, {version.change, size->second});
}

void DocumentSizes::CountFrom(const DocumentVersion& version)
{
    if (const auto known = m_cache->sizes.Find(version.document); known && known->change == version.change)
        m_counted[version.document] = known->bytes;
}

void DocumentSizes::Grow(int64_t document, int64_t bytes)
{
    if (const auto size = m_counted.find(document); size != m_counted.end())
        size->second += bytes;
}

size_t DocumentSizes::Get(int64_t document)
{
    const auto [size, isNew] = m_counted.try_emplace(document);
    if (isNew)
        size->second = m_rows.Measure(document);
    return static_cast<size_t>(size->second);
}

} // namespace lantern
