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
    if (const auto count = m_counted.find(version.document); count != m_counted.end() && count->second.before)
        m_cache->sizes.Keep(version.document, {version.change, *count->second.before + count->second.growth});
}

void DocumentSizes::CountFrom(const DocumentVersion& version)
{
    if (const auto known = m_cache->sizes.Find(version.document); known && known->change == version.change)
        m_counted[version.document].before = known->bytes;
}

DocumentSizes::Size DocumentSizes::Get(int64_t document)
{
    Count& count = m_counted[document];
    if (!count.before)
        count.before = m_rows.Measure(document) - count.growth;
    return {static_cast<size_t>(*count.before), static_cast<size_t>(*count.before + count.growth)};
}

} // namespace lantern
